import * as dates from '@/basics/dates';
import * as lists from '@/basics/lists';
import * as pictures from './pictures';
import * as texts from '@/basics/texts';
import * as values from '@/basics/values';

/** The side of `Utils` that needs no screen. It only forwards to the files beside it. */
export class ValueUtils {
  static readonly dateFormat = dates.dateFormat;
  static readonly formatSeconds = dates.formatSeconds;

  static readonly checkExistValue = lists.checkExistValue;
  static readonly deleteArrData = lists.deleteArrData;
  static readonly deleteJsonArrData = lists.deleteJsonArrData;
  static readonly getObjectWithFieldValue = lists.getObjectWithFieldValue;
  static readonly getObjectWithIndex = lists.getObjectWithIndex;
  static readonly isExistValue = lists.isExistValue;
  static readonly updateJsonArrData = lists.updateJsonArrData;

  static readonly readFileAsImg = pictures.readFileAsImg;
  static readonly rotateBase64Img = pictures.rotateBase64Img;

  static readonly getFileSuffix = texts.getFileSuffix;
  static readonly getQueryVariable = texts.getQueryVariable;
  static readonly getUuid = texts.getUuid;
  static readonly includes = texts.includes;
  static readonly replaceAll = texts.replaceAll;
  static readonly split = texts.split;

  static readonly isEmpty = values.isEmpty;
  static readonly jsonToString = values.jsonToString;
  static readonly parseFloat = values.parseFloat;
  static readonly parseString = values.parseString;
  static readonly stringToJson = values.stringToJson;
  static readonly toDecimal = values.toDecimal;
}
