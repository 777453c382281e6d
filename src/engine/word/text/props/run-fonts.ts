import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { Clearable, int32, nested, record, string } from '../../../common/base/records/records'
import type { CThemeFontScheme } from '../../../common/drawing/format/theme-fonts'

/** A font by its name. The index of its face is -1 until the fonts are asked, and is never written. */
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

/** Null stands only in requests to change a record, and is never written. */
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
/** The fields with a font. Each has another one beside it for a font of the theme: `LatinTheme`. */
export const runFontSlots = ['Latin', 'EastAsia', 'HAnsi', 'CS'] as const

/** Which font characters take that stand in texts of several scripts, such as quotation marks. */
export const FontHint = { Default: 0, EastAsia: 1, CS: 2 } as const

/** The fonts of a run, one for each kind of characters: a font by name, or a reference to one of the theme's. */
export class CRunFonts extends record({
  Latin: font,
  EastAsia: font,
  HAnsi: font,
  CS: font,
  /** A `FontHint`. */
  Hint: new Removable(int32),
  LatinTheme: themeFont,
  EastAsiaTheme: themeFont,
  HAnsiTheme: themeFont,
  CSTheme: themeFont,
}) {
  /** A font takes the place of the theme's, and the other way round. */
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

  /** Where the fonts differ, the slot has a font without a name. */
  override intersect(other: this): this {
    for (const slot of runFontSlots) {
      const theme = `${slot}Theme` as const
      if (this[slot]?.Name !== other[slot]?.Name) this[slot] = noFont
      if (this[theme] !== other[theme]) this[theme] = undefined
    }
    return this
  }

  /** A copy with the names of the theme's fonts. */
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

/** One font for all characters. */
export function allFonts(name: string): CRunFonts {
  const one = fontNamed(name)
  return new CRunFonts({ Latin: one, EastAsia: one, HAnsi: one, CS: one })
}
