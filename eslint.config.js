import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'

const layers = ['app', 'features', 'services', 'core', 'platform']

/** Imports go down the layers, never up. */
const downwards = layers.slice(1).map((layer, index) => ({
  files: [`src/${layer}/**`],
  rules: {
    'no-restricted-imports': ['error', {
      patterns: [{
        group: layers.slice(0, index + 1).flatMap(above => [`@/${above}/**`, `**/../${above}/**`]),
        message: `Imports go one way: ${layers.join(' -> ')}.`,
      }],
    }],
  },
}))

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
  ...downwards,
  { files: ['**/*.test.ts'], rules: { 'no-restricted-imports': 'off' } },
)
