import { makeAutoObservable } from 'mobx'

/** Font in the list of the engine. */
interface EngineFont {
  zyl_getFontId(): string
  zyl_getFontName(): string
  /** Returns the index of the font's thumbnail in the sprite of font names. */
  zyl_getFontThumbnail(): number
  zyl_getFontType(): number
}

export interface ListedFont {
  readonly id: string
  readonly name: string
  readonly imgidx: number
  readonly type: number
}

/** Fonts of the engine, and the format of the selected text. */
export class TextSettingsStore {
  fontsArray: readonly ListedFont[] = []
  fontName = ''
  /** Font size in points, or undefined if the selection has several sizes. */
  fontSize: number | undefined = undefined
  isBold = false
  isItalic = false
  isUnderline = false
  isStrikethrough = false

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  initEditorFonts(fonts: readonly EngineFont[]): void {
    this.fontsArray = fonts.map(font => ({
      id: font.zyl_getFontId(),
      name: font.zyl_getFontName(),
      imgidx: font.zyl_getFontThumbnail(),
      type: font.zyl_getFontType(),
    }))
  }

  resetFontName(font: { get_Name(): string }): void {
    this.fontName = font.get_Name()
  }

  resetFontSize(size: number | undefined): void {
    this.fontSize = size
  }

  resetIsBold(flag: boolean): void {
    this.isBold = flag
  }

  resetIsItalic(flag: boolean): void {
    this.isItalic = flag
  }

  resetIsUnderline(flag: boolean): void {
    this.isUnderline = flag
  }

  resetIsStrikeout(flag: boolean): void {
    this.isStrikethrough = flag
  }
}
