import { relative } from 'node:path';
import ts from 'typescript';

/** One place where the app sends a request. `route` is missing when the source does not say where it goes. */
export interface AppCall {
  route?: string;
  /** File and line. */
  place: string;
}

/** The verbs of `HttpService`, each with the method that it sends. */
const METHODS = new Map(
  Object.entries({
    get: 'GET',
    getList: 'GET',
    post: 'POST',
    postList: 'POST',
    sum: 'POST',
    put: 'PUT',
    delete: 'DELETE',
  }),
);

/** For the tests: every use of a verb of `HttpService`, found by the compiler in the app's source. Ids read ":id". */
export function findAppCalls(): AppCall[] {
  const { config } = ts.readConfigFile('tsconfig.json', ts.sys.readFile);
  const { options } = ts.convertCompilerOptionsFromJson(config.compilerOptions, process.cwd());
  const files = ts.sys.readDirectory('src/app', ['.ts'], ['**/*.spec.ts']);
  const program = ts.createProgram(files, { ...options, pathsBasePath: process.cwd(), types: [] });
  const checker = program.getTypeChecker();
  const calls: AppCall[] = [];

  function isHttpVerb(node: ts.Node): node is ts.PropertyAccessExpression {
    if (!ts.isPropertyAccessExpression(node) || !METHODS.has(node.name.text)) return false;
    // One verb of the service may stand on another.
    if (node.expression.kind === ts.SyntaxKind.ThisKeyword) return false;
    const owner = checker.getSymbolAtLocation(node.name)?.valueDeclaration?.parent;
    return !!owner && ts.isClassDeclaration(owner) && owner.name?.text === 'HttpService';
  }

  function visit(node: ts.Node): void {
    if (isHttpVerb(node)) {
      const path = ts.isCallExpression(node.parent) && pathOf(node.parent.arguments[0]);
      calls.push({ route: path ? `${METHODS.get(node.name.text)} ${path}` : undefined, place: placeOf(node.name) });
    }
    node.forEachChild(visit);
  }

  files.forEach((file) => visit(program.getSourceFile(file)!));
  return calls;
}

function pathOf(argument: ts.Expression): string | undefined {
  if (ts.isStringLiteralLike(argument)) return argument.text;
  if (!ts.isTaggedTemplateExpression(argument) || !ts.isTemplateExpression(argument.template)) return undefined;
  const { head, templateSpans } = argument.template;
  return [head, ...templateSpans.map(({ literal }) => literal)].map(({ text }) => text).join(':id');
}

function placeOf(node: ts.Node): string {
  const file = node.getSourceFile();
  return `${relative('.', file.fileName)}:${file.getLineAndCharacterOfPosition(node.getStart()).line + 1}`;
}
