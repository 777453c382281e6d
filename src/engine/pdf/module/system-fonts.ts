import type { WrappedPdfiumModule } from '@embedpdf/pdfium'

/** A letter that a font must have, by the number of the character set that the WebAssembly module asks for. */
const letters: Readonly<Record<number, string | undefined>> = { 128: '中', 129: '한', 134: '中', 136: '中' }
const otherLetters = [...new Set(Object.values(letters))]

const known = new WeakMap<WrappedPdfiumModule, SystemFonts>()

/** Number of entries in the WebAssembly module's table of font functions. */
const tableLength = 9
const TableEntry = { Version: 0, MapFont: 3, GetFont: 4, GetFontData: 5, GetFaceName: 6 } as const

/**
 * Supplies the WebAssembly module with fonts for Chinese, Japanese and Korean text whose own font isn't in the file.
 * The module remembers the result for each font, so a font that is added later has no effect until the file is opened
 * again.
 */
export class SystemFonts {
  /** Called when the WebAssembly module needs a font with this letter that hasn't been added yet. */
  onMissing: ((letter: string) => void) | undefined = undefined
  private readonly fonts = new Map<string, Uint8Array>()

  private constructor(module: WrappedPdfiumModule) {
    const { pdfium } = module
    const entries = Array<number>(tableLength).fill(0)
    entries[TableEntry.Version] = 1
    // The arguments are the table, weight, slant, character set, pitch, name of the font, and an address for the
    // result.
    entries[TableEntry.MapFont] = pdfium.addFunction(
      (_table: number, _weight: number, _slant: number, charset: number) => this.find(charset),
      'iiiiiiii',
    )
    entries[TableEntry.GetFont] = pdfium.addFunction(() => 0, 'iii')
    // The arguments are the table, the font, the tag of a part or 0 for the whole file, and a buffer with its size.
    entries[TableEntry.GetFontData] = pdfium.addFunction(
      (_table: number, font: number, part: number, at: number, size: number) => {
        const bytes = part === 0 ? this.fonts.get(otherLetters[font - 1] ?? '') : undefined
        if (bytes && at !== 0 && size >= bytes.length) pdfium.HEAPU8.set(bytes, at)
        return bytes?.length ?? 0
      },
      'iiiiii',
    )
    // Fonts need different names. This one is a single letter with a zero after it.
    entries[TableEntry.GetFaceName] = pdfium.addFunction((_table: number, font: number, at: number, size: number) => {
      if (at !== 0 && size >= 2) pdfium.HEAPU8.set([0x40 + font, 0], at)
      return 2
    }, 'iiiii')
    const at = pdfium.wasmExports.malloc(4 * tableLength)
    entries.forEach((entry, index) => pdfium.setValue(at + 4 * index, entry, 'i32'))
    module.FPDF_SetSystemFontInfo(at)
  }

  static of(module: WrappedPdfiumModule): SystemFonts {
    const fonts = known.get(module) ?? new SystemFonts(module)
    known.set(module, fonts)
    return fonts
  }

  add(letter: string, bytes: Uint8Array): void {
    this.fonts.set(letter, withFlatBox(bytes))
  }

  /** Returns the WebAssembly module's number for the font of a character set, or 0 if there is none. */
  private find(charset: number): number {
    const letter = letters[charset]
    if (letter === undefined) return 0
    if (this.fonts.has(letter)) return otherLetters.indexOf(letter) + 1
    this.onMissing?.(letter)
    return 0
  }
}

/**
 * Makes the box of a font as high as its lines. If a file doesn't give the height of letters, the WebAssembly module
 * uses this box for every letter, but fonts with many letters also have characters that are several lines high.
 */
function withFlatBox(font: Uint8Array): Uint8Array {
  const view = new DataView(font.buffer, font.byteOffset, font.byteLength)
  const tables = new Map<string, number>()
  for (let remaining = view.getUint16(4), at = 12; remaining > 0 && at + 16 <= font.length; remaining--, at += 16) {
    tables.set(String.fromCharCode(...font.subarray(at, at + 4)), view.getUint32(at + 8))
  }
  const [head, hhea] = [tables.get('head'), tables.get('hhea')]
  if (head === undefined || hhea === undefined || Math.max(head + 44, hhea + 8) > font.length) return font
  const [ascender, descender] = [view.getInt16(hhea + 4), view.getInt16(hhea + 6)]
  view.setInt16(head + 38, descender)
  view.setInt16(head + 42, ascender)
  return font
}
