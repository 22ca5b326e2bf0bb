/*
 * Sets up the linting of the whole project: the recommended rules for JavaScript, TypeScript and
 * Vue, bans on code for which the project has its own replacement, and the borders between the
 * folders of `src`. The folders are read when ESLint loads the configuration, so a new area gets
 * its import rules without an edit here. Where several blocks match a file and set the same rule,
 * the later block wins; that is why the exceptions for tests and benchmarks come after the general
 * rules.
 */
import { readdirSync } from 'node:fs'
import js from '@eslint/js'
import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'

/**
 * The path is relative to the working directory, so ESLint has to be started in the folder that
 * contains `src`. Foundation has a block of its own below, and host may import Node's modules, so
 * neither counts as an area. The names go unescaped into regular expressions: a folder name with
 * special characters would change what these match.
 */
const areas = readdirSync('src', { withFileTypes: true })
  .filter((entry) => entry.isDirectory() && !['foundation', 'host'].includes(entry.name))
  .map((entry) => entry.name)

/**
 * Patterns from two blocks don't add up: for a file that both match, the later list replaces the
 * earlier one. So each block that uses this must pass its complete list, including hostOnly.
 */
const forbidImports = (patterns) => ({ 'no-restricted-imports': ['error', { patterns }] })
/**
 * Completes a selector for calls that stand directly after "!", as a condition, or to the left of
 * a logical operator. A promise is truthy, so `if (confirmDelete())` would go on before the user
 * has answered. With `await`, another node takes the call's place, and the selector no longer
 * matches.
 */
const question = '[callee.name=/^(confirmed|confirmDelete|confirmDiscard|confirmLeave|confirmClose)$/]'
/**
 * This is text, not a RegExp, because it is inserted into the selectors for columns. It looks at
 * the end of a name and ignores case: `totalPrice` and `cost` match, `priceList` doesn't.
 */
const money = '/(money|price|cost)$/i'
/**
 * Compared with the import path as it is written: `node:fs` is caught, a bare `fs` isn't. The
 * foundation and the areas share this pattern; their tests are exempt, since those blocks ignore
 * `*.test.ts`.
 */
const hostOnly = {
  regex: '^(electron|#electron|electron-.*|nodemailer|puppeteer.*|whatsapp-web\\.js|node:.*)$',
  message: 'Code that needs Node runs in the host process: call it through a channel (src/host/channels.ts).',
}

/**
 * The import rules at the end are made once per area. For a file in another area, '@/workbench' is
 * allowed, but '@/workbench/plans/plans.api' isn't; inside workbench itself both are refused in
 * favour of relative paths. '@/foundation/kit' passes, while a path below it is refused, because
 * the lookahead demands that the path ends there.
 */
export default ts.config(
  { ignores: ['dist', 'installer', '.cache', 'test-results', 'public'] },
  js.configs.recommended,
  ts.configs.recommended,
  vue.configs['flat/recommended'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: ts.parser } },
  },
  {
    rules: {
      'no-undef': 'off',
      'no-redeclare': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'vue/attributes-order': 'off',
      // TypeScript has the types; two small render functions may share a file.
      'vue/require-prop-types': 'off',
      'vue/one-component-per-file': 'off',
      'no-restricted-syntax': [
        'error',
        {
          selector: `:matches(UnaryExpression[operator="!"] > *.argument, IfStatement > *.test, ConditionalExpression > *.test, LogicalExpression > *.left)${question}`,
          message: "This function asks the user and returns a promise: 'await' the answer.",
        },
        {
          selector:
            ':matches(Property, FunctionDeclaration):has(CallExpression:matches([callee.property.name=/^(save|add|remove)$/], [callee.name=/^(change|add[A-Z].*|store[A-Z].*)$/])) CallExpression[callee.name="visibleOffer"]',
          message: "This action changes the order. visibleOffer only checks who may see it: use 'editableOffer'.",
        },
        {
          selector:
            'CallExpression[callee.object.name="$http"][callee.property.name="get"] > .typeArguments > TSArrayType:not([elementType.typeName.name="T"])',
          message: "Some services send null for an empty list: use '$http.getList'.",
        },
      ],
      // Forms change the record that they get as a prop, and filters their query, on purpose.
      'vue/no-mutating-props': ['error', { shallowOnly: true }],
      'vue/no-restricted-html-elements': [
        'error',
        { element: ['el-dialog', 'ElDialog'], message: "Use the kit's AppDialog, or FormDialog for a form." },
        { element: ['el-table', 'ElTable'], message: "It takes twice as long as the kit's DataTable and ListTable." },
      ],
      'vue/no-restricted-static-attribute': [
        'error',
        {
          key: 'type',
          value: 'number',
          message: "The mouse wheel would change the number. Use the kit's NumberField.",
        },
        {
          key: 'ref',
          value: '/^el[A-Z]/',
          message: 'A template ref with this name would hide the Element Plus component.',
        },
      ],
      'vue/no-restricted-syntax': [
        'error',
        {
          selector:
            "VStartTag:has(VAttribute[key.name='native-type'][value.value='submit']) VAttribute[key.argument.name='loading'] > VExpressionContainer > MemberExpression[property.name='busy']",
          message:
            "Enter must start a new search while the list is loading: don't disable the button. Late answers are ignored.",
        },
        {
          selector:
            "VAttribute[key.name.name='on'][key.argument.name=/^(change$|update:)/] CallExpression[callee.property.name='reload']",
          message: 'Give the choice to useLoad as `subject`: then the old data is cleared, and the new data loaded.',
        },
        {
          selector: `VElement[rawName=/Column$/] CallExpression[callee.name='formatNumber'] > MemberExpression.arguments[property.name=${money}]`,
          message: "Amounts in a column need two decimals to be aligned: use 'formatMoney'.",
        },
        {
          selector: `VElement:not(:has(VAttribute[key.argument.name='default'])) > VStartTag:has(VAttribute[key.name='align'][value.value='right']):not(:has(VAttribute[key.argument.name='as'])) > VAttribute[key.name='prop'][value.value=${money}]`,
          message: 'Amounts in a column need two decimals to be aligned: use :as="formatMoney".',
        },
      ],
      // Prettier does the layout.
      'vue/max-attributes-per-line': 'off',
      'vue/singleline-html-element-content-newline': 'off',
      'vue/multiline-html-element-content-newline': 'off',
      'vue/html-self-closing': 'off',
      'vue/html-indent': 'off',
      'vue/html-closing-bracket-newline': 'off',
      'vue/first-attribute-linebreak': 'off',
    },
  },
  {
    files: ['src/host/**/*.ts'],
    ignores: ['**/*.test.ts'],
    languageOptions: { parserOptions: { project: ['tsconfig.host.json', 'tsconfig.chromium.json'] } },
    rules: { '@typescript-eslint/no-floating-promises': 'error' },
  },
  {
    files: ['journeys/**', 'bench/**', 'demo-backend/compare/**', '**/*.test.ts'],
    rules: { '@typescript-eslint/no-explicit-any': 'off' },
  },
  // The pages with which the client is compared use Element Plus directly.
  { files: ['bench/**'], rules: { 'vue/no-restricted-html-elements': 'off' } },
  // The foundation imports no area. Areas import the foundation, and of other areas only their index.ts.
  {
    files: ['src/foundation/**'],
    ignores: ['**/*.test.ts'],
    rules: forbidImports([
      hostOnly,
      { regex: `^(@|\\.\\.)/(${areas.join('|')})(/|$)`, message: 'The foundation imports no area.' },
    ]),
  },
  ...areas.map((area) => ({
    files: [`src/${area}/**`],
    ignores: ['**/*.test.ts'],
    rules: forbidImports([
      hostOnly,
      {
        regex: `^@/(${areas.filter((other) => other !== area).join('|')})/`,
        message: "Import from the other area's index.ts.",
      },
      { regex: `^@/${area}(/|$)`, message: 'Inside an area, import by relative path.' },
      { regex: '^(\\.\\./)+(foundation|host)(/|$)', message: "Import '@/foundation…'." },
      {
        regex: '^@/foundation/(?!(kit|util|app/area)$)',
        message: "Import from '@/foundation', '@/foundation/kit' or '@/foundation/util'.",
      },
    ]),
  })),
)
