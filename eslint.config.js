import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'

/** Imports go one way: features and app, then core, then platform. */
const below = (files, ...above) => ({
  files,
  rules: {
    'no-restricted-imports': ['error', { patterns: [{ group: above, message: 'Imports go one way: features and app -> core -> platform.' }] }],
  },
})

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
  below(['src/platform/**'], '@/core/**', '@/app/**', '@/features/**', '../core/**', '../app/**', '../features/**'),
  below(['src/core/**'], '@/app/**', '@/features/**', '../app/**', '../features/**', '../../app/**', '../../features/**'),
  { files: ['**/*.test.ts'], rules: { 'no-restricted-imports': 'off' } },
)
