/*
 * Sets the lint rules, many of which keep imports pointing down through the layers of the app.
 * `forbid` turns a group of folders and its banned patterns into one entry. When several entries
 * set the same rule for a file, ESLint takes the options of the last and doesn't merge them. That
 * is why the general `forbid` call stands before those for single folders, and why each of these
 * names its full set of patterns. What imports can't show is caught by selectors on the syntax
 * tree.
 */
import js from '@eslint/js';
import angular from 'angular-eslint';
import { defineConfig, globalIgnores } from 'eslint/config';
import typescript from 'typescript-eslint';

const WHOLE_IONIC = {
  regex: '^@ionic/angular(/standalone)?$',
  message: 'This puts every control into the first load. Import each from its own entry: "@ionic/angular/ion-item".',
};
const A_PAGE = { regex: '\\.page$', message: "Screens are opened by name: links.go('chat', { questionId })." };
const ALL_PAGES = { regex: '/app\\.pages$', message: "It leads back up. Open screens by name: links.go('chat')." };

/** An operation, also within `open`, `taking` and `waiting`. */
const OPERATION = 'Property[key.value=/^(GET|POST|PUT|DELETE) /]';
/**
 * Looks for an arrow function without a return type as the value itself, as an argument of a call,
 * or within two nested calls, so `'GET /x': open(taking(() => …))` is caught by the third form.
 * `join()` puts commas between the three, which makes them alternatives.
 */
const UNNAMED_ANSWER = {
  selector: ['>', '> CallExpression >', '> CallExpression > CallExpression >']
    .map((within) => `${OPERATION} ${within} ArrowFunctionExpression:not([returnType])`)
    .join(),
  message:
    'Name the record that the app reads, so that both sides change together: `({ body }): Data<ChannelInfo> =>`.',
};

/**
 * Not among the patterns for services, which may therefore import the overlays.
 */
const OVERLAYS = { regex: '/core/overlays$', message: 'Screens toast, alert and confirm through `Utils`.' };
/**
 * Catches `@/app.pages` or `../../guard/x`, which `above` can't, because neither belongs to a
 * folder in `LAYERS`.
 */
const THE_ROOT = { regex: '^(@/|(\\.\\./)+)(app\\.|guard/)', message: 'Records and basics know nothing of the app.' };
const FRAMEWORKS = { regex: '^(@angular/|@ionic/|@capacitor/|rxjs)', message: 'This code runs without a framework.' };

/** The folders of src/app from the top down. Those in one list may use each other. */
const LAYERS = [['pages'], ['components', 'modals'], ['shared', 'pipes'], ['services'], ['records'], ['basics']];

/** Forbids imports from the layers above this folder's. */
function above(folder) {
  // For "shared" this leaves pages, components and modals; pipes share its layer and stay allowed.
  // The folder must be listed in `LAYERS`: otherwise the index is -1, and the slice holds all
  // layers but the last.
  const layers = LAYERS.slice(
    0,
    LAYERS.findIndex((layer) => layer.includes(folder)),
  );
  // For "services" the folder part reads `(pages|components|modals|shared|pipes)/`, after `@/` or
  // any number of `../`.
  return {
    regex: `^(@/|(\\.\\./)+)(${layers.flat().join('|')})/`,
    message: `Imports point down: ${LAYERS.flat().join(', ')}.`,
  };
}

/**
 * Repeats the two common patterns in each entry, since an entry replaces the options of those
 * before it. Specs are left out here, but those in src still meet the earlier entry that bans the
 * whole of Ionic.
 */
const forbid = (files, ...patterns) => ({
  files,
  ignores: ['**/*.spec.ts'],
  rules: { 'no-restricted-imports': ['error', { patterns: [WHOLE_IONIC, A_PAGE, ...patterns] }] },
});

export default defineConfig(
  globalIgnores(['dist', '.angular', '.run', '.data', 'test-results', 'e2e/scratch', 'src/assets']),
  {
    files: ['**/*.{ts,js,mjs}'],
    extends: [js.configs.recommended],
    rules: { 'max-lines': ['error', 400], eqeqeq: ['error', 'always', { null: 'ignore' }] },
  },
  {
    files: ['scripts/**'],
    languageOptions: { globals: { process: 'readonly', console: 'readonly' } },
  },
  {
    files: ['**/*.ts'],
    extends: [typescript.configs.recommended],
    rules: {
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      // Names are added to an empty interface from elsewhere.
      '@typescript-eslint/no-empty-object-type': ['error', { allowInterfaces: 'always' }],
      // A Playwright fixture that needs no other is written `({}, use)`.
      'no-empty-pattern': ['error', { allowObjectPatternsAsParameters: true }],
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: { 'no-restricted-imports': ['error', { patterns: [WHOLE_IONIC] }] },
  },
  {
    files: ['src/app/**/*.ts'],
    ignores: ['**/*.spec.ts', 'src/app/shared/screen/{on-screen,shell-events}.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: ':matches(MethodDefinition[key.name=/^ionView/], Literal[value=/^ionView/])',
          message: 'Only `onScreen` knows when a page is shown, covered and entered again.',
        },
      ],
    },
  },
  {
    files: ['server/routes/*.ts'],
    ignores: ['**/*.spec.ts'],
    rules: { 'no-restricted-syntax': ['error', UNNAMED_ANSWER] },
  },
  { files: ['src/app/**/*.html'], extends: [angular.configs.templateRecommended] },

  forbid(['src/**/*.ts']),
  forbid(['src/app/{guard,pages}/**/*.ts'], ALL_PAGES, OVERLAYS),
  forbid(['src/app/{components,modals}/**/*.ts'], ALL_PAGES, above('components'), OVERLAYS),
  forbid(['src/app/{shared,pipes}/**/*.ts'], ALL_PAGES, above('shared'), OVERLAYS),
  forbid(['src/app/services/**/*.ts'], ALL_PAGES, above('services')),
  forbid(['src/app/records/**/*.ts'], above('records'), FRAMEWORKS, THE_ROOT),
  forbid(['src/app/basics/**/*.ts'], above('basics'), FRAMEWORKS, THE_ROOT),
  forbid(['server/**/*.ts'], FRAMEWORKS, {
    regex: '^(@/(?!records/|basics/)|@env/(?!buckets$)|(\\.\\./)+src/)',
    message: 'From the app the server takes only records, basics and the names of the buckets.',
  }),
);
