/*
 * Runs the font loader on real font files behind a simulated host. The setup replaces the
 * platform's fetch functions with ones that read from disk and log the file ids in `requests`.
 * Tests name fonts or note characters, wait for the ready callback, and then check which files
 * were requested and which family serves a name. Failures come from entries in `answers` or from
 * another `fetchBytes`. The loader keeps its state in module variables, so the engine is reset
 * before each test.
 */
import { readFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { FetchError, platform } from '../base/platform'
import { resetEngine } from '../base/reset-engine'
import { findFace } from './fallback-runs'
import { retryUnansweredFiles } from './font-file-entry'
import {
  isLoadingFonts,
  loadFontList,
  loadFontsForText,
  loadMissingFonts,
  loadSpareFont,
  noteTextChars,
} from './font-loader'
import { mapFontName } from './selection/font-selector'
import { setFontSettings } from './font-settings'
import { FontTextMeasurer } from './text-measurer'

const served = 'public/assets/editor91/v104/fonts/cn'
const reportError = vi.fn<() => void>()
const refreshView = vi.fn<() => void>()

/** Font files that were requested from the host. */
let requests: string[]
/** Bytes that the host returns instead of some files, or undefined if a file is missing. */
let answers: Map<string, Uint8Array<ArrayBuffer> | undefined>

beforeEach(() => {
  resetEngine()
  vi.resetAllMocks()
  requests = []
  answers = new Map()
  setFontSettings({ folder: 'fonts/', reportError, refreshView })
  platform.fetchText = async () => readFileSync(`${served}/AllFonts.js`, 'utf8')
  platform.fetchBytes = async url => {
    const id = url.replace(/^fonts\/(.*)\.json$/, '$1')
    requests.push(id)
    // `has` tells a file that is listed as missing from one that isn't listed. The file is read
    // anew for each request, because the caller decodes the returned bytes in place.
    const bytes = answers.has(id) ? answers.get(id) : new Uint8Array(readFileSync(`${served}/fonts/${id}.json`))
    if (!bytes) throw new FetchError(url, 404)
    return bytes
  }
})

/**
 * Resolves when the loader calls its callback. A callback that is never called shows up as a
 * timeout of the test.
 */
const loaded = (load: (onReady: () => void) => void) => new Promise<void>(load)

test('the files of used fonts and noted characters are fetched once', async () => {
  // Code points below 0x250 are ignored, so the letters of "Hello" ask for no file, but the dash,
  // the Arabic letters and the box do.
  noteTextChars('Hello — سلام ☑')
  await loaded(ready => loadFontList([{ name: 'Helvetica' }, { name: 'Arial' }], ready))
  expect(requests.toSorted()).toEqual(['000', '004', '005'])
  const atOnce = vi.fn<() => void>()
  loadFontsForText('more سلام', atOnce)
  loadMissingFonts(atOnce)
  // Both callbacks have run synchronously, because the registry is settled and no file is missing.
  expect([atOnce.mock.calls.length, requests.length]).toEqual([2, 3])
})

test('characters from phone keyboards are shown', async () => {
  const text = '👍🏽❤️ ไทย हिन्दी বাংলা தமிழ் עברית'
  noteTextChars(text)
  await loaded(ready => loadFontList([{ name: 'Arial' }], ready))
  expect(requests.toSorted()).toEqual(['000', '005', '013', '014', '015', '016', '017'])
  const face = mapFontName('Arial')!.family.findLoadedStyle(0)!
  // `Array.from` splits by code point, so emoji stay whole, while the skin tone and the variation
  // selector are checked separately.
  const missing = Array.from(text).filter(character => {
    const codePoint = character.codePointAt(0)!
    return !findFace(face, codePoint).has(codePoint)
  })
  expect(missing).toEqual([])
})

test('a document without any fonts loads one, in which text typed without a connection is shown', async () => {
  await loadSpareFont()
  // `loadSpareFont` resolves once the load has started, not when it has ended, so the face has to
  // be polled for.
  await vi.waitFor(() => expect(mapFontName('Arial')!.family.findLoadedStyle(0)).toBeDefined())
  platform.fetchBytes = async url => {
    throw new FetchError(url, 0)
  }
  // Calibri's file fails until it is given up. Only then is the name mapped to a family that is
  // already loaded.
  await loaded(ready => loadFontList([{ name: 'Calibri' }], ready))
  expect(mapFontName('Calibri')!.family.name).toBe('Arial')
})

test('a document with a font loads no other one ahead', async () => {
  await loaded(ready => loadFontList([{ name: 'Calibri' }], ready))
  // A copy is needed, since the host keeps adding to the same array.
  const before = [...requests]
  await loadSpareFont()
  expect([before.length, requests]).toEqual([1, before])
})

test.each([
  ['missing', undefined],
  ['not a font', new TextEncoder().encode('<html>not found</html>')],
])('if a font file is %s, the document uses another font and one error is reported', async (_name, bytes) => {
  answers.set('000', bytes)
  // The second load joins the attempts of the first through the file's waiting callbacks, so two
  // loads still make three requests, not six.
  await Promise.all([
    loaded(ready => loadFontList([{ name: 'Arial' }], ready)),
    loaded(ready => loadMissingFonts(ready)),
  ])
  // Only the start is compared, because requests for the replacement follow once the file is given
  // up.
  expect(requests.slice(0, 3)).toEqual(['000', '000', '000'])
  expect(reportError.mock.calls).toEqual([[100, 0]])
  const serving = mapFontName('Arial')!.family
  expect(serving.name).not.toBe('Arial')
  expect(serving.findLoadedStyle(0)).toBeDefined()
  // A file that was given up no longer counts as missing, so another load doesn't request it a
  // fourth time.
  await loaded(ready => loadMissingFonts(ready))
  expect(requests.filter(id => id === '000')).toHaveLength(3)
})

test('a font that was given up offline is loaded when the connection is back', async () => {
  const read = platform.fetchBytes
  platform.fetchBytes = async url => {
    requests.push(url)
    // Status 0 stands for no connection. Only files given up with this status are remembered for a
    // retry, unlike those that fail with 404.
    throw new FetchError(url, 0)
  }
  // The file is remembered right after its callbacks have run, which is still before this await
  // continues.
  await loaded(ready => loadFontList([{ name: 'Arial' }], ready))
  platform.fetchBytes = read
  retryUnansweredFiles()
  expect(refreshView).toHaveBeenCalledOnce()
  await loaded(ready => loadMissingFonts(ready))
  const served = mapFontName('Arial')!.family
  expect([served.name, served.findLoadedStyle(0)]).toEqual(['Arial', expect.anything()])
})

test('a font that is first needed while drawing is loaded later, and the view is refreshed', async () => {
  await loaded(ready => loadFontList([{ name: 'Calibri' }], ready))
  const measurer = new FontTextMeasurer()
  measurer.setFont({ name: 'Arial', size: 12, bold: false, italic: false })
  // Arial isn't among the used fonts, so measuring it is what starts the late load, and this width
  // comes from another font.
  const provisional = measurer.measureCodePoint(0x41)
  expect(isLoadingFonts()).toBe(true)
  await vi.waitFor(() => expect(refreshView).toHaveBeenCalledOnce())
  // The font isn't set again, so the measurer itself has to notice that the file has arrived.
  expect(measurer.measureCodePoint(0x41)).not.toBe(provisional)
  expect(isLoadingFonts()).toBe(false)
})

test.each([
  ['SimSun', 'ł', 'Times New Roman'],
  ['Calibri', 'ש', 'Arial'],
  // Neither the font for symbols nor the other Latin fonts have these characters.
  ['Arial', 'Ⅳ', 'Monoplex KR'],
  ['Arial', '╳', 'SimSun'],
])('a character that %s lacks is loaded later from another font: %s from %s', async (name, letter, family) => {
  await loaded(ready => loadFontList([{ name }], ready))
  const face = mapFontName(name)!.family.findLoadedStyle(0)!
  const codePoint = letter.codePointAt(0)!
  // This first search finds no face with the character, but it starts the load that the next line
  // waits for.
  expect(findFace(face, codePoint).has(codePoint)).toBe(false)
  await vi.waitFor(() => expect(refreshView).toHaveBeenCalledOnce())
  const shown = findFace(face, codePoint)
  expect([shown.family, shown.has(codePoint)]).toEqual([family, true])
})

test('characters that the document fonts contain load no other font', async () => {
  noteTextChars('Ελληνικά Русский')
  await loaded(ready => loadFontList([{ name: 'Times New Roman' }], ready))
  // Characters are looked up only after the named font has loaded, and it already has these, so no
  // second file is needed.
  expect(requests).toEqual(['007'])
})

test('the first bytes of a served file are decoded with the font key', async () => {
  const key = Uint8Array.from({ length: 16 }, (_, index) => index * 7 + 1)
  const bytes = new Uint8Array(readFileSync(`${served}/fonts/000.json`))
  // XOR is its own inverse, so applying the key here encodes what the loader decodes. The 16 key
  // bytes are used twice: byte 16 is combined with key[0], which is 1.
  for (let i = 0; i < 32; i++) bytes[i]! ^= key[i % 16]!
  answers.set('000', bytes)
  setFontSettings({ key })
  await loaded(ready => loadFontList([{ name: 'Arial' }], ready))
  expect(mapFontName('Arial')!.family.findLoadedStyle(0)).toBeDefined()
  // A single request shows that the first attempt decoded properly, since bytes that aren't a font
  // would be requested again.
  expect(requests).toEqual(['000'])
})

test('a desktop host provides font files immediately, and they are not encoded', () => {
  const page = globalThis as typeof globalThis & { ZylDesktopEditor?: object } & Record<string, unknown>
  const LoadFontBase64 = (id: string) => (page[id] = readFileSync(`${served}/fonts/${id}.json`).toString('base64'))
  page.ZylDesktopEditor = { LoadFontBase64 }
  try {
    installTestFonts()
    // Without `readFile` the loader turns to the desktop host. The key isn't zero, so the file
    // would be garbled if it were applied on this path.
    setFontSettings({ readFile: undefined, key: new Uint8Array(16).fill(1) })
    const onReady = vi.fn<() => void>()
    loadFontList([{ name: 'Arial' }], onReady)
    expect(onReady).toHaveBeenCalledOnce()
    expect(mapFontName('Arial')!.family.findLoadedStyle(0)).toBeDefined()
    // The reader deletes the global variable after taking the text from it.
    expect(page['000']).toBeUndefined()
    const measurer = new FontTextMeasurer()
    measurer.setFont({ name: 'Arial', size: 72, bold: false, italic: false })
    // Several files are read until one of them contains this character.
    expect(measurer.measureCodePoint(0x2163)).toBeCloseTo(25.4)
    // The reads end within the measuring call, so its result is already final and no refresh is
    // due.
    expect(refreshView).not.toHaveBeenCalled()
  } finally {
    // The host is a global that later tests would otherwise read from instead of fetching.
    delete page.ZylDesktopEditor
  }
})
