import { FontCollection } from '../../base/constants/drawing-codes'
import { part, record, string } from '../../base/records/records'

/** Fonts of headings or of other text, one for each kind of script. A name may be empty. */
export class CThemeFontCollection extends record({ latin: string, ea: string, cs: string }) {}

type Script = keyof typeof CThemeFontCollection.rows
type Collection = 'major' | 'minor'
interface ThemeFont {
  readonly collection: Collection
  readonly script: Script
}

const references = new Map<string, ThemeFont>()
/**
 * Registers names by which text refers to a theme font: a placeholder for the font name ("+mj-lt") or slots of
 * word-processing text ("majorAscii").
 */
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
  /**
   * Returns the font name for a theme reference such as "+mn-lt", or "" if the theme has none. Other names are returned
   * unchanged.
   */
  resolveFontName(name: string): string {
    const font = references.get(name)
    return font === undefined ? name : (this[font.collection][font.script] ?? '')
  }

  /** Sets the theme font of a collection and script. Does nothing if the collection is `none`. */
  setFontMapEntry(fontName: string, collection: FontCollection, script: Script): void {
    if (collection === FontCollection.none) return
    const name = collection === FontCollection.major ? 'major' : 'minor'
    const fonts = this[name].copy()
    fonts[script] = fontName
    this[name] = fonts
  }

  /** Adds all font names that aren't empty to `fonts`. */
  collectFonts(fonts: Set<string>): void {
    for (const { latin, ea, cs } of [this.major, this.minor]) {
      for (const name of [latin, ea, cs]) if (name) fonts.add(name)
    }
  }
}

/** Replaces placeholders such as "+mn-lt" in `fonts` with the font names of the theme. */
export function replaceThemeFontPlaceholders(fonts: Set<string>, scheme: Readonly<CThemeFontScheme>): void {
  for (const reference of references.keys()) {
    if (!reference.startsWith('+') || !fonts.delete(reference)) continue
    const name = scheme.resolveFontName(reference)
    if (name) fonts.add(name)
  }
}
