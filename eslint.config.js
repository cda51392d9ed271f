import js from '@eslint/js';
import angular from 'angular-eslint';
import { defineConfig, globalIgnores } from 'eslint/config';
import typescript from 'typescript-eslint';

const WHOLE_IONIC = {
  regex: '^@ionic/angular(/standalone)?$',
  message: 'This puts every control into the first load. Import each from its own entry: "@ionic/angular/ion-item".',
};
const A_PAGE = { regex: '\\.page$', message: 'Screens are opened through app.pages.ts, which loads them lazily.' };

/** Forbids imports from these folders of src/app, except for what `allowed` matches. */
const above = (folders, allowed = '$') => ({
  regex: `^(@/|(\\.\\./)+)(?!${allowed})(${folders.join('|')})/`,
  message: 'Imports point down: pages, components and modals, shared, services.',
});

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
  { files: ['src/app/**/*.html'], extends: [angular.configs.templateRecommended] },

  forbid(['src/**/*.ts']),
  forbid(['src/app/{components,modals}/**/*.ts'], above(['pages'])),
  forbid(['src/app/{shared,pipes}/**/*.ts'], above(['pages', 'components', 'modals'])),
  forbid(['src/app/services/**/*.ts'], above(['pages', 'components', 'modals', 'shared'], 'shared/page-link$')),
  forbid(
    ['server/**/*.ts'],
    { regex: '^(@angular|@ionic|@capacitor)/', message: 'The server runs without the app’s frameworks.' },
    {
      regex: '^(@/|(\\.\\./)+src/)(.*\\.(service|component|directive|pipe|guard)|app\\.\\w+|app/app\\.\\w+)$',
      allowTypeImports: true,
      message: 'From the app the server takes only types, and plain files that import no Angular.',
    },
  ),
);
