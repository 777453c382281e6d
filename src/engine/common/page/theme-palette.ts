import { wordMods } from '../drawing/format/color-variations'
import type { ColorContext } from '../drawing/format/colors'
import { standardPalette, themePalette, type zyl_CColor } from '../drawing/format/interface-colors'

/**
 * Colours that the interface offers: those of the theme and the standard ones. The standard ones can be undefined if
 * they were already sent.
 */
export interface ThemeColors {
  readonly theme: readonly zyl_CColor[]
  readonly standard: readonly zyl_CColor[] | undefined
}

/**
 * Sends the colours of a document's theme to the interface. They are sent again only if they have changed, or if
 * `isForced` is true.
 */
export class ThemePaletteSender {
  private readonly send: (colors: ThemeColors) => void
  /** Whether the colours are for a text document, whose variations differ from those of slides. */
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
