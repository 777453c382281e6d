/** Removes unused letters from fonts whose letters are drawings, which can also contain pictures. */
import { PDFArray, type PDFDict, type PDFDocument, PDFHexString, PDFName, PDFNumber, PDFString } from '@cantoo/pdf-lib'
import { isDictionary } from '../annotation-values'
import { isOperator, tokensOf } from './content-tokens'
import { statePageCount } from '../page-tree'
import { loadRawFile, writeRawFile } from '../raw-file'
import { resourceHolders } from './resource-holders'

const key = (name: string): PDFName => PDFName.of(name)
const textOperators: ReadonlySet<string> = new Set(['Tj', 'TJ', "'", '"'])

export const isDrawnFont = (font: unknown): font is PDFDict =>
  isDictionary(font) && font.lookup(key('Subtype')) === key('Type3')

/** Removes the letters that no text in the file uses any more. `pageCount` is the number of pages that are shown. */
export async function forgetLetters(bytes: Uint8Array, pageCount: number): Promise<Uint8Array<ArrayBuffer>> {
  const raw = await loadRawFile(bytes)
  const { ofFonts, ofOthers } = shownCodes(raw)
  for (const [font, codes] of ofFonts) {
    const letters = font.lookup(key('CharProcs'))
    const names = namesOfCodes(font)
    if (!isDictionary(letters) || !names) continue
    const shown = new Set([...codes, ...ofOthers].map(code => names.get(code)))
    for (const name of letters.keys()) if (!shown.has(name)) letters.delete(name)
  }
  statePageCount(raw, pageCount)
  return writeRawFile(raw)
}

interface ShownCodes {
  readonly ofFonts: ReadonlyMap<PDFDict, ReadonlySet<number>>
  /** Character codes in texts without a known font, which can belong to any font. */
  readonly ofOthers: ReadonlySet<number>
}

function shownCodes(raw: PDFDocument): ShownCodes {
  const ofFonts = new Map<PDFDict, Set<number>>()
  const ofOthers = new Set<number>()
  for (const { resources, contents } of resourceHolders(raw)) {
    const list = resources?.lookup(key('Font'))
    const fonts = isDictionary(list) ? new Map(list.keys().map(name => [name, list.lookup(name)])) : undefined
    const drawn = [...(fonts?.values() ?? [])].filter(isDrawnFont)
    if (resources && drawn.length === 0) continue
    for (const font of drawn) if (!ofFonts.has(font)) ofFonts.set(font, new Set())
    for (const [name, codes] of contents.flatMap(content => [...textsIn(content)])) {
      const font = fonts?.get(key(name.slice(1)))
      const shown = font ? isDrawnFont(font) && ofFonts.get(font) : ofOthers
      if (shown) for (const code of codes) shown.add(code)
    }
  }
  return { ofFonts, ofOthers }
}

/** Returns the texts in a content, each with the name of its font. */
function* textsIn(content: string): Generator<readonly [font: string, codes: Uint8Array]> {
  let [font, operands]: [string, string[]] = ['', []]
  for (const token of tokensOf(content)) {
    if (!isOperator.test(token)) {
      operands.push(token)
      continue
    }
    if (token === 'Tf') font = operands[0] ?? ''
    for (const text of textOperators.has(token) ? operands : []) {
      if (text.startsWith('(')) yield [font, PDFString.of(text.slice(1, -1)).asBytes()]
      if (text.startsWith('<')) yield [font, PDFHexString.of(text.slice(1, -1)).asBytes()]
    }
    operands = []
  }
}

/** Returns the letter names by character code, or undefined if the font doesn't contain them. */
function namesOfCodes(font: PDFDict): ReadonlyMap<number, PDFName> | undefined {
  const encoding = font.lookup(key('Encoding'))
  const differences = isDictionary(encoding) ? encoding.lookup(key('Differences')) : undefined
  if (!(differences instanceof PDFArray)) return undefined
  const names = new Map<number, PDFName>()
  let code = 0
  for (const entry of differences.asArray()) {
    if (entry instanceof PDFNumber) code = entry.asNumber()
    else if (entry instanceof PDFName) names.set(code++, entry)
  }
  return names
}
