import { appsOf, storeApps } from '../data/apps';
import { otherPupil, pupil } from '../data/questions/testing';
import { forAll, onlyFor, type Rules } from './rule';

export const APP_RULES: Rules = {
  'GET /velko/appStore/list': forAll(),
  'GET /velko/appStore/whiteList': forAll(),
  'GET /velko/resLink/list': forAll(),
  'GET /velko/appMine/list': onlyFor(pupil),
  'POST /velko/appMine': onlyFor(otherPupil, () => ({ appId: storeApps.all()[0].id })),
  'DELETE /velko/appMine/:id': onlyFor(pupil, () => ({ id: appsOf(pupil)[0].id })),
};
