import { FontCollection } from '../../base/constants/drawing-codes'
import { part, record, string } from '../../base/records/records'

/** The fonts of headings or of other text, one for each kind of script. A name may be empty. */
export class CThemeFontCollection extends record({ latin: string, ea: string, cs: string }) {}

type Script = keyof typeof CThemeFontCollection.rows
type Collection = 'major' | 'minor'
interface ThemeFont {
  readonly collection: Collection
  readonly script: Script
}

const references = new Map<string, ThemeFont>()
/** What text calls a theme's fonts: a placeholder in the place of a font name, or slots of word-processing text. */
function refer(collection: Collection, script: Script, ...names: readonly string[]): void {
  for (const name of names) references.set(name, { collection, script })
}
refer('major', 'latin', '+mj-lt', 'majorAscii', 'majorHAnsi')
refer('major', 'ea', '+mj-ea', 'majorEastAsia')
refer('major', 'cs', '+mj-cs', 'majorBidi')
refer('minor', 'latin', '+mn-lt', 'minorAscii', 'minorHAnsi')
refer('minor', 'ea', '+mn-ea', 'minorEastAsia')
refer('minor', 'cs', '+mn-cs', 'minorBidi')

export class CThemeFontScheme extends record({
  name: string,
  major: part(CThemeFontCollection),
  minor: part(CThemeFontCollection),
}) {
  /** The font that a reference to the theme stands for, empty when the theme names none; any other name unchanged. */
  resolveFontName(name: string): string {
    const font = references.get(name)
    return font === undefined ? name : (this[font.collection][font.script] ?? '')
  }

  /** Every reference to this collection and script gives the font from now on. `none` changes nothing. */
  setFontMapEntry(fontName: string, collection: FontCollection, script: Script): void {
    if (collection === FontCollection.none) return
    const name = collection === FontCollection.major ? 'major' : 'minor'
    const fonts = this[name].copy()
    fonts[script] = fontName
    this[name] = fonts
  }

  /** The names that are not empty. */
  collectFonts(fonts: Set<string>): void {
    for (const { latin, ea, cs } of [this.major, this.minor]) {
      for (const name of [latin, ea, cs]) if (name) fonts.add(name)
    }
  }
}

/** Puts a theme's fonts in the place of their placeholders. */
export function replaceThemeFontPlaceholders(fonts: Set<string>, scheme: Readonly<CThemeFontScheme>): void {
  for (const reference of references.keys()) {
    if (!reference.startsWith('+') || !fonts.delete(reference)) continue
    const name = scheme.resolveFontName(reference)
    if (name) fonts.add(name)
  }
}
