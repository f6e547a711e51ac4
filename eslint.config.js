/*
 * Sets up linting and adds a rule that keeps the source folders in layers. The rule looks up the
 * importing file and its target in one ordered list of folders and compares their positions, so
 * the order of that list is what decides which imports are allowed.
 */
import { dirname, join, resolve, sep } from 'node:path'
import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'

/** The house from its roof to the ground: everybody imports only from their own floor and from below. */
const floors = [
  'app',
  'features/mine',
  'features/web',
  'features/help',
  'features/complaints',
  'features/chat',
  'features/activity',
  'features/merchant',
  'features/projects',
  'features/im',
  'features/main',
  'features/profile',
  'features/pay',
  'features/ads',
  'features/updates',
  'features/media',
  'features/auth',
  'services',
  'core',
  'platform',
  'settings',
  'assets',
]

/**
 * The list comes in as the rule's option. A smaller index is a higher floor: chat (5) may import
 * from core (18), but not the other way round.
 */
const downwards = {
  meta: { schema: [{ type: 'array' }] },
  create(context) {
    const src = resolve(import.meta.dirname, 'src')
    // The separator at both ends keeps features/im from matching a folder whose name merely begins
    // so, and lets the folder itself match. Outside all floors this gives -1.
    const floorOf = path => context.options[0].findIndex(floor => (path + sep).startsWith(join(src, floor) + sep))
    const here = floorOf(context.filename)
    const check = ({ source }) => {
      // Takes paths that begin with @/ or a dot. Packages, exports without a source and computed
      // imports don't match and are passed over.
      const [, alias, place] = /^(@\/|(?=\.))(.*)/.exec(source?.value) ?? []
      if (place === undefined) return
      const there = floorOf(resolve(alias ? src : dirname(context.filename), place))
      // A file outside the floors has -1 itself, and nothing is below that, so it may import from
      // anywhere.
      if (there < here) context.report({ node: source, message: there < 0 ? 'This has no place among the floors yet.' : 'Imports go down the floors, never up.' })
    }
    return { ImportDeclaration: check, ImportExpression: check, ExportNamedDeclaration: check, ExportAllDeclaration: check }
  },
}

export default tseslint.config(
  { ignores: ['dist', 'node_modules'] },
  ...tseslint.configs.recommended,
  ...vue.configs['flat/essential'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: tseslint.parser } } },
  {
    files: ['**/*.ts'],
    languageOptions: { parserOptions: { projectService: true } },
    rules: { '@typescript-eslint/no-floating-promises': 'error', '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }] },
  },
  {
    rules: {
      '@typescript-eslint/no-explicit-any': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { ignoreRestSiblings: true, argsIgnorePattern: '^_' }],
      'vue/multi-word-component-names': 'off',
      'eqeqeq': 'error',
    },
  },
  {
    ignores: ['**/*.test.ts'],
    plugins: { house: { rules: { downwards } } },
    rules: { 'house/downwards': ['error', floors] },
  },
  {
    files: ['src/**'],
    rules: {
      'no-restricted-syntax': ['error', {
        selector: 'AwaitExpression:not(:function AwaitExpression)',
        message: 'Where a module waits, iPhones may never finish loading those that need it.',
      }],
    },
  },
)
