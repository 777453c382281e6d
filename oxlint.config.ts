import { fileURLToPath } from 'node:url'
import { defineConfig, type OxlintOverride } from 'oxlint'
import { layers, moduleDirectories, roundaboutImports, upwardImports } from './scripts/layers.ts'

const sourceRoot = fileURLToPath(new URL('src', import.meta.url))

/**
 * Rules that forbid imports from higher layers. The linter sees an import as it is written, so each directory gets its
 * own list of forbidden relative paths.
 */
const layerRules = moduleDirectories(sourceRoot).flatMap((directory): OxlintOverride[] => {
  const patterns: object[] = [{ regex: roundaboutImports(directory), message: 'Write the shortest way to the module.' }]
  const regex = upwardImports(directory)
  if (regex !== undefined) {
    const message = 'This lies in a higher layer (scripts/layers.ts): import its types only, or let it register itself.'
    patterns.push({ regex, allowTypeImports: true, message })
  }
  if (directory.startsWith('engine/')) {
    patterns.push({ regex: '^(react|mobx|framework7)', message: 'The engine knows no interface kit.' })
  }
  return [{ files: [`src/${directory}/*.{ts,tsx}`], rules: { 'no-restricted-imports': ['error', { patterns }] } }]
})

/**
 * Folders of models, formulas, layout and file formats, which also run without a page. `input` is left out, because it
 * gets its elements as arguments.
 */
const pageFreeFolders = layers
  .slice(
    0,
    layers.findIndex(folders => folders.includes('engine/common/editor')),
  )
  .flat()
  .filter(folder => folder !== 'engine/common/input')
const pageGlobals =
  'document window navigator localStorage devicePixelRatio XMLHttpRequest fetch Image requestAnimationFrame'.split(' ')
/** Globals that exist in unit tests, but not on phones. */
const nodeGlobals = ['Buffer', 'process', 'setImmediate']

const globalRules: OxlintOverride[] = [
  { files: ['src/**'], rules: restrictGlobals(nodeGlobals, 'No web view has this.') },
  {
    files: pageFreeFolders.map(folder => `src/${folder}/**`),
    rules: restrictGlobals(
      [...pageGlobals, ...nodeGlobals],
      'This folder runs with and without a page: use the platform record.',
    ),
  },
  { files: ['src/**/*.test.{ts,tsx}'], rules: { 'no-restricted-globals': 'off' } },
]

function restrictGlobals(names: readonly string[], message: string): OxlintOverride['rules'] {
  return { 'no-restricted-globals': ['error', ...names.map(name => ({ name, message }))] }
}

export default defineConfig({
  plugins: ['eslint', 'typescript', 'unicorn', 'oxc', 'import', 'react'],
  jsPlugins: ['./scripts/lint-rules.ts'],
  categories: { correctness: 'error' },
  options: { typeAware: true, reportUnusedDisableDirectives: 'error' },
  ignorePatterns: ['dist', 'public', 'test-results'],
  rules: {
    'project/no-spread-literals': 'error',
    'project/no-paired-constants': 'error',
    'import/no-cycle': ['error', { ignoreTypes: true }],
    'no-eval': 'error',
    'no-new-func': 'error',
    'no-script-url': 'error',
    'typescript/no-explicit-any': 'error',
    'typescript/ban-ts-comment': 'error',
    'typescript/no-floating-promises': 'error',
    'typescript/no-implied-eval': 'error',
    // `import { type … }` would still load the module.
    'typescript/no-import-type-side-effects': 'error',
    // The compiler reports unused names.
    'no-unused-vars': 'off',
    // These rules report more good code than faults in this project.
    'typescript/no-base-to-string': 'off',
    'typescript/restrict-template-expressions': 'off',
    'typescript/unbound-method': 'off',
    'unicorn/no-new-array': 'off',
    'unicorn/no-useless-spread': 'off',
  },
  overrides: [...layerRules, ...globalRules],
})
