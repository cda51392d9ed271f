import type { DravelonProjectInfo } from '@/records/dravelon';
import { refuse } from '../../frame/operation';
import { Kind, type Stored } from '../../frame/store';

type Project = Stored & DravelonProjectInfo;

export const projects = new Kind<Project>('dravelonProject');

export function requireProject(id: string): Readonly<Project> {
  return projects.get(id) ?? refuse('项目不存在');
}
