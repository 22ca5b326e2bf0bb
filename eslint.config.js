import { readdirSync } from 'node:fs'
import js from '@eslint/js'
import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'

const areas = readdirSync('src', { withFileTypes: true })
  .filter((entry) => entry.isDirectory() && !['foundation', 'host'].includes(entry.name))
  .map((entry) => entry.name)

const bar = (patterns) => ({ 'no-restricted-imports': ['error', { patterns }] })
const question = '[callee.name=/^(confirmed|confirmDelete|confirmDiscard|confirmLeave|confirmClose)$/]'
const money = '/(money|price|cost)$/i'
const hostOnly = {
  regex: '^(electron|#electron|electron-.*|nodemailer|puppeteer.*|whatsapp-web\\.js|node:.*)$',
  message: 'What needs Node runs in the host, behind a typed channel (src/host/channels.ts).',
}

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
          message: 'A question has to be waited for: await it.',
        },
        {
          selector:
            ':matches(Property, FunctionDeclaration):has(CallExpression:matches([callee.property.name=/^(save|add|remove)$/], [callee.name=/^(change|add[A-Z].*|store[A-Z].*)$/])) CallExpression[callee.name="visibleOffer"]',
          message: 'Who may look at an order may not yet change it: editableOffer.',
        },
        {
          selector:
            'CallExpression[callee.object.name="$http"][callee.property.name="get"] > .typeArguments > TSArrayType:not([elementType.typeName.name="T"])',
          message: 'Some services write null for a list without entries: getList.',
        },
      ],
      // A record handed to a form or a query handed to a filter is edited in place, on purpose.
      'vue/no-mutating-props': ['error', { shallowOnly: true }],
      'vue/no-restricted-html-elements': [
        'error',
        { element: ['el-dialog', 'ElDialog'], message: "Use the kit's AppDialog, or FormDialog for a form." },
        { element: ['el-table', 'ElTable'], message: "It takes twice as long as the kit's DataTable and ListTable." },
      ],
      'vue/no-restricted-static-attribute': [
        'error',
        { key: 'type', value: 'number', message: "The wheel would change it. Use the kit's NumberField." },
        { key: 'ref', value: '/^el[A-Z]/', message: 'It would stand in for the component of that name.' },
      ],
      'vue/no-restricted-syntax': [
        'error',
        {
          selector:
            "VStartTag:has(VAttribute[key.name='native-type'][value.value='submit']) VAttribute[key.argument.name='loading'] > VExpressionContainer > MemberExpression[property.name='busy']",
          message: 'While a list is read, Enter must search it again: late answers lose already.',
        },
        {
          selector:
            "VAttribute[key.name.name='on'][key.argument.name=/^(change$|update:)/] CallExpression[callee.property.name='reload']",
          message: "Other choices, other figures: useLoad's `subject` empties them and reads anew.",
        },
        {
          selector: `VElement[rawName=/Column$/] CallExpression[callee.name='formatNumber'] > MemberExpression.arguments[property.name=${money}]`,
          message: 'Amounts keep two decimals, or they stand ragged: formatMoney.',
        },
        {
          selector: `VElement:not(:has(VAttribute[key.argument.name='default'])) > VStartTag:has(VAttribute[key.name='align'][value.value='right']):not(:has(VAttribute[key.argument.name='as'])) > VAttribute[key.name='prop'][value.value=${money}]`,
          message: 'Amounts keep two decimals, or they stand ragged: :as="formatMoney".',
        },
      ],
      // Layout is prettier's.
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
    files: ['journeys/**', 'bench/**', '**/*.test.ts'],
    rules: { '@typescript-eslint/no-explicit-any': 'off' },
  },
  // The bare pages that the client is compared with use HTML elements directly.
  { files: ['bench/**'], rules: { 'vue/no-restricted-html-elements': 'off' } },
  // The ground stands on no area; each area sees the ground and the other areas' doors, never their insides.
  {
    files: ['src/foundation/**'],
    ignores: ['**/*.test.ts'],
    rules: bar([
      hostOnly,
      { regex: `^(@|\\.\\.)/(${areas.join('|')})(/|$)`, message: 'The foundation imports no area.' },
    ]),
  },
  ...areas.map((area) => ({
    files: [`src/${area}/**`],
    ignores: ['**/*.test.ts'],
    rules: bar([
      hostOnly,
      {
        regex: `^@/(${areas.filter((other) => other !== area).join('|')})/`,
        message: "Use the other area's door (its index.ts).",
      },
      { regex: `^@/${area}(/|$)`, message: 'Inside an area, import by relative path.' },
      { regex: '^(\\.\\./)+(foundation|host)(/|$)', message: "Import '@/foundation…'." },
      {
        regex: '^@/foundation/(?!(kit|util|app/area)$)',
        message: "Use the foundation's doors: '@/foundation', '@/foundation/kit' and '@/foundation/util'.",
      },
    ]),
  })),
)
