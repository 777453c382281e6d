import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

interface Generator {
  /** Path of a script that Node runs from the root of the repository. */
  script: string
  /**
   * File or folder whose presence shows that the script has run. Relative to the root of the repository, like the
   * inputs.
   */
  output: string
  /** Patterns of files. When one of these files or the script changes, the script runs again. */
  inputs: readonly string[]
}

/** All scripts that generate files. Files below `public/` are delivered to apps, all others are only for developers. */
const generators: readonly Generator[] = [
  {
    script: 'scripts/build-fonts.ts',
    output: 'public/assets/editor91/v104/fonts',
    inputs: ['scripts/packaged-fonts.ts', 'node_modules/@expo-google-fonts/*/package.json'],
  },
  {
    // Runs after the fonts, because building them deletes this picture.
    script: 'scripts/build-theme-strip.ts',
    output: 'public/assets/editor91/v104/fonts/gg/themes.png',
    inputs: ['scripts/packaged-fonts.ts', 'src/engine/slide/model/built-in-themes.ts'],
  },
  {
    script: 'scripts/build-locales.ts',
    output: 'public/assets/editor91/v104/locales',
    inputs: [
      'common/mobile/lang/section-names.ts',
      'common/mobile/lang/texts/**/*.json',
      'spreadsheeteditor/mobile/resources/l10n/functions/*.json',
    ].map(path => `src/web-apps/apps/${path}`),
  },
  {
    script: 'scripts/copy-pdf-resources.ts',
    output: 'public/pdf_editor/web/library',
    inputs: ['node_modules/pdfjs-dist/package.json', 'src/pdf_editor/web/missing-functions.ts'],
  },
  {
    script: 'scripts/build-sample-workbooks.ts',
    output: 'src/editor91/debug/samples',
    inputs: [
      'src/editor91/debug/sample-files/workbooks.ts',
      'src/editor91/debug/sample-files/offer.ts',
      'src/editor91/debug/sample-files/pivots.ts',
      'src/editor91/debug/sample-files/received.ts',
      'src/editor91/debug/sample-files/charts.ts',
      'src/engine/common/binary/charts/record-numbers.ts',
      'src/engine/common/binary/xlsy/record-numbers.ts',
      'src/engine/cell/format/format-records.ts',
    ],
  },
  {
    script: 'scripts/build-sample-texts.ts',
    output: 'src/editor91/debug/samples/texts',
    inputs: [
      'src/editor91/debug/sample-files/texts.ts',
      'src/editor91/debug/sample-files/text-builder.ts',
      'src/editor91/debug/sample-files/received-text.ts',
      'src/editor91/debug/sample-files/report.ts',
      'src/editor91/debug/sample-files/invitation.ts',
      'src/editor91/debug/sample-files/yearbook.ts',
      'src/editor91/debug/sample-files/charts.ts',
      'src/engine/common/binary/charts/record-numbers.ts',
      'src/editor91/debug/sample-files/formulas.ts',
      'src/editor91/debug/sample-files/formulary.ts',
      'src/engine/common/binary/math/math-records.ts',
      'src/editor91/debug/sample-files/form.ts',
      'src/engine/common/binary/word/record-numbers.ts',
      'src/engine/word/document/list-presets.ts',
    ],
  },
  {
    script: 'scripts/build-sample-talks.ts',
    output: 'src/editor91/debug/samples/talks',
    inputs: [
      'src/editor91/debug/sample-files/talk-file.ts',
      'src/editor91/debug/sample-files/talk.ts',
      'src/editor91/debug/sample-files/animations.ts',
      'src/editor91/debug/sample-files/received-talk.ts',
      'src/engine/common/binary/slide/timing-records.ts',
      'src/engine/slide/model/timing/presets/*.ts',
      'src/editor91/debug/sample-files/charts.ts',
      'src/engine/common/binary/charts/record-numbers.ts',
      'src/engine/common/binary/slide/record-numbers.ts',
      'src/engine/slide/model/default-*.ts',
    ],
  },
  {
    script: 'scripts/build-sample-pdfs.ts',
    output: 'src/editor91/debug/samples/pdfs',
    inputs: ['node_modules/@cantoo/pdf-lib/package.json'],
  },
  {
    script: 'scripts/build-annotated-pdf.ts',
    output: 'src/editor91/debug/samples/pdfs/annotated.pdf',
    inputs: ['node_modules/@cantoo/pdf-lib/package.json'],
  },
  {
    script: 'scripts/build-form-pdf.ts',
    output: 'src/editor91/debug/samples/pdfs/form.pdf',
    inputs: ['node_modules/@cantoo/pdf-lib/package.json'],
  },
]

const root = fileURLToPath(new URL('..', import.meta.url))
/**
 * Folder for the fingerprints of the last inputs. Working copies can share their packages, so each has its own folder.
 */
const stampFolder = `${root}node_modules/.cache/generated-files/${root.replaceAll('/', '-')}`

/** Runs the scripts whose output is missing or whose inputs have changed. Fast if there is nothing to do. */
export function generateFiles(): void {
  for (const { script, output, inputs } of generators) {
    const hash = createHash('sha256')
    for (const file of globSync([script, ...inputs], { cwd: root }).sort()) hash.update(readFileSync(root + file))
    const fingerprint = hash.digest('hex')
    const stamp = `${stampFolder}/${script.replaceAll('/', '-')}`
    if (existsSync(root + output) && existsSync(stamp) && readFileSync(stamp, 'utf8') === fingerprint) continue
    console.log(`Running ${script}`)
    const { status } = spawnSync(process.execPath, [script], { cwd: root, stdio: 'inherit' })
    if (status !== 0) throw new Error(`${script} failed`)
    mkdirSync(stampFolder, { recursive: true })
    writeFileSync(stamp, fingerprint)
  }
}
