import { wordMods } from '../drawing/format/color-variations'
import type { ColorContext } from '../drawing/format/colors'
import { standardPalette, themePalette, type zyl_CColor } from '../drawing/format/interface-colors'

/** The colours that the screens offer: those of the theme, and those of every document, which come once. */
export interface ThemeColors {
  readonly theme: readonly zyl_CColor[]
  readonly standard: readonly zyl_CColor[] | undefined
}

/** Tells the screens the colours of a document's theme once, and again only when they are others. */
export class ThemePaletteSender {
  private readonly send: (colors: ThemeColors) => void
  /** Text has variations of its own, unlike slides. */
  private readonly isForText: boolean
  private sent = ''

  constructor(send: (colors: ThemeColors) => void, { isForText }: { readonly isForText: boolean }) {
    this.send = send
    this.isForText = isForText
  }

  check(context: ColorContext, { isForced = false } = {}): void {
    if (!context.theme) return
    const theme = themePalette(context, this.isForText ? wordMods : undefined)
    const key = theme.map(({ r, g, b }) => [r, g, b].join()).join(';')
    if (key === this.sent && !isForced) return
    const isFirst = this.sent === ''
    this.sent = key
    this.send({ theme, standard: isFirst || isForced ? standardPalette() : undefined })
  }
}
