/*
 * Checks how the registry file is parsed, how a family picks a file for a style, and how embedded
 * fonts are registered, replaced and released. Most tests build registry text with `registryFile`
 * and pass it to the parser, or serve it through `platform.fetchText`. The embedded font tests
 * hand over bytes through `fontFileProvider` instead. Registry, settings and the loading promise
 * are shared module state, so the engine is reset before each test.
 */
import { readFileSync } from 'node:fs'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { FetchError, platform } from '../base/platform'
import { resetEngine } from '../base/reset-engine'
import { loadFontRegistry, fontRegistry, parseFontRegistry, registerEmbeddedFonts } from './font-registry'
import { mapFontName } from './selection/font-selector'
import { setFontSettings } from './font-settings'
import { FontStyle } from './font-types'
import { FontTextMeasurer } from './text-measurer'

// Without this, `loadFontRegistry` would return the promise of an earlier case, and later cases
// would neither fetch nor report.
beforeEach(resetEngine)

const { Regular, Bold, Italic, BoldItalic } = FontStyle

/**
 * `rows` is inserted as raw text, so a test can also pass rows that aren't valid JSON. The comma
 * after the rows leaves a trailing comma that the parser must accept.
 */
function registryFile(rows: string, files = '["000", "001", "002", "003"]', version = 2): string {
  return `window["__all_fonts_js_version__"] = ${version};
window["__fonts_files"] = ${files};
window["__fonts_infos"] = [
${rows},
]`
}

test('families are found by name, regardless of case and surrounding blanks', () => {
  // A row holds file and face for regular, italic, bold and bold italic, in this order. The
  // bracket in the second name must not end its row.
  fontRegistry.setFamilies(
    parseFontRegistry(registryFile('["Arial",0,0,1,0,2,0,3,0],\n["Sim]Sun",1,2,-1,-1,-1,-1,-1,-1]'))!,
  )
  expect(fontRegistry.families.map(family => family.name)).toEqual(['Arial', 'Sim]Sun'])
  // Bold is the third pair of the row, 2 and 0, which leads to the file "002".
  expect(fontRegistry.findFamily(' arial ')?.getFileForStyle(Bold)?.file.id).toBe('002')
  expect(fontRegistry.findFamily('Arial Black')).toBeUndefined()
})

test.each([
  // Files of the regular, italic, bold and bold italic style; requested style; file that is used; simulated styles.
  [[0, -1, -1, -1], BoldItalic, '000', { bold: true, italic: true }],
  [[-1, -1, 2, -1], Regular, '002', { bold: false, italic: false }],
  [[-1, -1, 2, -1], Italic, '002', { bold: false, italic: true }],
  [[0, 1, -1, -1], BoldItalic, '001', { bold: true, italic: false }],
  [[0, 1, 2, -1], BoldItalic, '002', { bold: false, italic: true }],
  [[0, -1, -1, 3], Bold, '000', { bold: true, italic: false }],
  [[-1, 1, -1, 3], Bold, '003', { bold: false, italic: false }],
  [[-1, 1, 2, 3], Regular, '001', { bold: false, italic: false }],
] as const)(
  'a family with the files %j (-1 is none) shows style %i with the file %s and the simulated styles %j',
  (files, style, id, synthetic) => {
    // Turns each file into a pair with face 0, or -1 if there is no file: [0, -1, -1, -1] becomes
    // ["A",0,0,-1,-1,-1,-1,-1,-1].
    const row = JSON.stringify(['A', ...files.flatMap(file => [file, Math.min(file, 0)])])
    expect(parseFontRegistry(registryFile(row))![0]!.getFileForStyle(style)).toMatchObject({ file: { id }, synthetic })
  },
)

test('a family without files has no regular style', () => {
  // A row with only -1 is valid, so the family itself exists.
  expect(parseFontRegistry(registryFile('["A",-1,-1,-1,-1,-1,-1,-1,-1]'))![0]!.getFileForStyle(Regular)).toBeUndefined()
})

test.each([
  ['an error page', '<html>404</html>'],
  ['another version', registryFile('["A",0,0,-1,-1,-1,-1,-1,-1]', undefined, 3)],
  ['a short row', registryFile('["A",0,0,-1,-1]')],
  ['a file that is not listed', registryFile('["A",9,0,-1,-1,-1,-1,-1,-1]')],
  ['a path out of the folder', registryFile('["A",0,0,-1,-1,-1,-1,-1,-1]', '["../000"]')],
  ['code in place of data', registryFile('["A",alert(1),0,-1,-1,-1,-1,-1,-1]')],
  ['an address that cannot be read', undefined],
])('a registry file with %s is reported once, and leaves no fonts', async (_name, text) => {
  const reportError = vi.fn<() => void>()
  setFontSettings({ reportError })
  platform.fetchText = url => (text === undefined ? Promise.reject(new FetchError(url, 404)) : Promise.resolve(text))
  // Both calls share one promise, which is why a single report is expected.
  await Promise.all([loadFontRegistry(), loadFontRegistry()])
  expect(reportError.mock.calls).toEqual([[101, 1]])
  expect(fontRegistry.families).toEqual([])
})

test('a font name is looked up again when the fonts of the document are available', () => {
  installTestFonts()
  registerEmbeddedFonts(['One', 'Two'])
  const serving = () => ['One', 'Two'].map(name => mapFontName(`Embedded: ${name}`)?.family.name)
  // Without a provider neither font has bytes. This lookup comes first so that outdated answers
  // could be noticed below.
  expect(serving()).toEqual(['Arial', 'Arial'])
  const bytes = readFileSync('node_modules/@expo-google-fonts/arimo/400Regular/Arimo_400Regular.ttf')
  // "Two" gets only the first 9000 bytes, which can't be opened as a font, so Arial still serves
  // it.
  setFontSettings({ fontFileProvider: name => (name === 'One' ? bytes : bytes.subarray(0, 9000)) })
  expect(serving()).toEqual(['Embedded: One', 'Arial'])
})

test('the memory of fonts from closed documents is released', { timeout: 60_000 }, async () => {
  // V8 adds `gc` to the globals of a context when it is created, so the flag must be set before
  // `runInNewContext`.
  setFlagsFromString('--expose-gc')
  const collectGarbage: () => void = runInNewContext('gc')
  const bytes = readFileSync('node_modules/@expo-google-fonts/noto-sans-sc/400Regular/NotoSansSC_400Regular.ttf')
  setFontSettings({ fontFileProvider: () => bytes })
  const measurer = new FontTextMeasurer()
  // Together the fonts need more memory than the font library has.
  for (let opened = 0; opened * bytes.length < 2 ** 31; opened++) {
    // Without `append` this drops the previous font, as opening another document does.
    registerEmbeddedFonts(['One'])
    measurer.setFont({ name: 'Embedded: One', size: 10, bold: false, italic: false })
    // An ideograph as wide as the font size measures about 3.53 mm at 10 points.
    expect(measurer.measureCodePoint(0x4e00)).toBeGreaterThan(3)
    if (opened % 20 > 0) continue
    // The loop is otherwise synchronous. The timer lets pending tasks run before memory is
    // collected.
    await new Promise(resolve => setTimeout(resolve))
    collectGarbage()
  }
})

test('embedded fonts are added or replaced, and each reads its own bytes', () => {
  const asked: string[] = []
  // `void` turns the number that `push` returns into undefined, so names are recorded but no font
  // is provided.
  setFontSettings({ fontFileProvider: name => void asked.push(name) })
  const read = (name: string) =>
    fontRegistry.findEmbedded(`Embedded: ${name}`)?.getFileForStyle(Regular)?.file.loadFile()
  registerEmbeddedFonts(['One', 'Two'])
  // "Two" is already registered and keeps its entry, while "Three" is added.
  registerEmbeddedFonts(['Two', 'Three'], true)
  read('Three')
  read('Two')
  registerEmbeddedFonts(['Four'])
  // "One" was dropped when "Four" was registered, so the provider isn't asked for it.
  read('One')
  read('Four')
  expect(asked).toEqual(['Three', 'Two', 'Four'])
})
