import { fontRegistry } from './font-registry'

/** A family as the font lists of the screens show it. */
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

  /** The place of its picture in the sprite of font names. */
  zyl_getFontThumbnail(): number {
    return this.index
  }

  /** All families of the registry are of one type. */
  zyl_getFontType(): number {
    return 0
  }
}

/** What `zyl_onInitEditorFonts` carries, once the registry stands. */
export function getFontList(): zyl_CFont[] {
  return fontRegistry.families.map(({ name }, index) => new zyl_CFont(index, name))
}
