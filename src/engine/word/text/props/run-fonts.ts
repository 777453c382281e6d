import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { Clearable, int32, nested, record, string } from '../../../common/base/records/records'
import type { CThemeFontScheme } from '../../../common/drawing/format/theme-fonts'

/** Name of a font and index of its face. The index is -1 until the font has been looked up, and is never written. */
export class FontName extends record({ Name: string, Index: int32.aside }) {
  override write(stream: MemoryStream): void {
    stream.writeString(this.Name ?? '')
  }

  override read(stream: BinaryStreamReader): this {
    this.Name = stream.readString()
    this.Index = -1
    return this
  }
}

export function fontNamed(name: string): FontName {
  return new FontName({ Name: name, Index: -1 })
}

/** Kind for a value that can be removed. Null only occurs in requests to change a record, and is never written. */
class Removable<Value> extends Clearable<Value> {
  override write(stream: MemoryStream, value: Value): void {
    this.of.write(stream, value)
  }

  override read(stream: BinaryStreamReader): Value | undefined {
    return this.of.read(stream)
  }
}

const font = new Removable(nested(FontName)).default(fontNamed('Times New Roman'))
const themeFont = new Removable(string)

const noFont = new FontName({ Index: -1 }).share()
/** Fields with a font name. Each has a second field for a font of the theme, such as `LatinTheme`. */
export const runFontSlots = ['Latin', 'EastAsia', 'HAnsi', 'CS'] as const

/** Which font is used for characters that occur in several scripts, such as quotation marks. */
export const FontHint = { Default: 0, EastAsia: 1, CS: 2 } as const

/** Fonts of a run, one for each kind of character. Each is given by its name or as a reference to the theme. */
export class CRunFonts extends record({
  Latin: font,
  EastAsia: font,
  HAnsi: font,
  CS: font,
  /** A value of `FontHint`. */
  Hint: new Removable(int32),
  LatinTheme: themeFont,
  EastAsiaTheme: themeFont,
  HAnsiTheme: themeFont,
  CSTheme: themeFont,
}) {
  /**
   * Merges the fonts of `other` into this record. A font name replaces a reference to the theme, and the other way
   * round.
   */
  override merge(other: this): this {
    for (const slot of runFontSlots) {
      const theme = `${slot}Theme` as const
      if (other[theme]) {
        this[theme] = other[theme]
        this[slot] = undefined
      } else if (other[slot]?.Name) {
        this[slot] = other[slot]
        this[theme] = undefined
      }
    }
    if (other.Hint) this.Hint = other.Hint
    return this
  }

  /** Keeps only the fonts that both records have. Slots with different fonts get a font without a name. */
  override intersect(other: this): this {
    for (const slot of runFontSlots) {
      const theme = `${slot}Theme` as const
      if (this[slot]?.Name !== other[slot]?.Name) this[slot] = noFont
      if (this[theme] !== other[theme]) this[theme] = undefined
    }
    return this
  }

  /** Returns a copy in which references to the theme are replaced by font names. */
  withThemeFonts(scheme: Readonly<CThemeFontScheme>): this {
    const resolved = this.copy()
    for (const slot of runFontSlots) {
      const theme = `${slot}Theme` as const
      const name = this[theme] ?? this[slot]?.Name
      if (name === undefined) continue
      resolved[slot] = fontNamed(scheme.resolveFontName(name))
      resolved[theme] = undefined
    }
    return resolved
  }

  override write(stream: MemoryStream): void {
    const stored = this.copy()
    for (const { get, set } of CRunFonts.fields) if (get(stored) === null) set(stored, undefined)
    super.write.call(stored, stream)
  }
}

/** Returns the same font for all kinds of characters. */
export function allFonts(name: string): CRunFonts {
  const one = fontNamed(name)
  return new CRunFonts({ Latin: one, EastAsia: one, HAnsi: one, CS: one })
}
