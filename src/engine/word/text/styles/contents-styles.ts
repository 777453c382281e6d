import { CParagraphSpacing } from '../props/indent-spacing'
import { CParagraphProps, Jc } from '../props/paragraph-props'
import { CRunProps } from '../props/run-props'
import { themeColorFill, WordThemeColor } from '../props/theme-color-fill'
import { styleFields } from './style-changes'
import type { WordStyle } from './word-style'

/** Built-in appearances for the entries of a table of contents. */
export const c_oZylTOCStylesType = { Plain: 0, Italic: 1, Centred: 2, Bold: 3, Web: 4 } as const
export type c_oZylTOCStylesType = (typeof c_oZylTOCStylesType)[keyof typeof c_oZylTOCStylesType]

const texts: Readonly<Record<c_oZylTOCStylesType, CRunProps>> = {
  [c_oZylTOCStylesType.Plain]: new CRunProps({ ExtraFlag: true }),
  [c_oZylTOCStylesType.Italic]: new CRunProps({ Italic: true }),
  [c_oZylTOCStylesType.Centred]: new CRunProps({ Bold: true, Italic: true }),
  [c_oZylTOCStylesType.Bold]: new CRunProps({ Bold: true }),
  [c_oZylTOCStylesType.Web]: new CRunProps({ Underline: true, Unifill: themeColorFill(WordThemeColor.hyperlink) }),
}

const Spacing = new CParagraphSpacing({ After: 0, AfterAutoSpacing: false })
const paragraph = new CParagraphProps({ Spacing })
const centred = new CParagraphProps({ Spacing, Jc: Jc.Center })

/** Gives a built-in appearance to the style of one level in a table of contents. */
export function buildDefaultStyleByKind(style: WordStyle, kind: c_oZylTOCStylesType = c_oZylTOCStylesType.Plain): void {
  styleFields.UiPriority.set(style, 99)
  styleFields.QFormat.set(style, true)
  styleFields.ParaPr.set(style, kind === c_oZylTOCStylesType.Centred ? centred : paragraph)
  styleFields.TextPr.set(style, texts[kind])
}

/** Returns the formatting that a built-in appearance gives to the entries of a table of contents. */
export function contentsLook(kind: c_oZylTOCStylesType): {
  readonly text: CRunProps
  readonly paragraph: CParagraphProps
} {
  return { text: texts[kind], paragraph: kind === c_oZylTOCStylesType.Centred ? centred : paragraph }
}

/**
 * Returns the built-in appearance that a style gives to the entries of a table of contents, or undefined if it gives
 * them another one.
 */
export function findContentsLook({ props }: WordStyle): c_oZylTOCStylesType | undefined {
  return Object.values(c_oZylTOCStylesType).find(kind => {
    const { text, paragraph: ofParagraph } = contentsLook(kind)
    return props.TextPr.isEqual(text) && props.ParaPr.isEqual(ofParagraph)
  })
}
