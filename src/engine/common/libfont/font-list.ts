import { fontRegistry } from './font-registry'

/** Font family in the form that the font lists of the user interface expect. */
export class zyl_CFont {
  private readonly index: number
  private readonly name: string

  constructor(index: number, name: string) {
    this.index = index
    this.name = name
  }

  zyl_getFontId(): string {
    return String(this.index)
  }

  zyl_getFontName(): string {
    return this.name
  }

  /** Returns the index of the family's picture in the sprite of font names. */
  zyl_getFontThumbnail(): number {
    return this.index
  }

  /** Returns the font type, which is the same for all families. */
  zyl_getFontType(): number {
    return 0
  }
}

/** Returns the font list for `zyl_onInitEditorFonts`. The font registry must have been loaded. */
export function getFontList(): zyl_CFont[] {
  return fontRegistry.families.map(({ name }, index) => new zyl_CFont(index, name))
}
