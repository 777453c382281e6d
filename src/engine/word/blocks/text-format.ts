import type { ColorContext } from '../../common/drawing/format/colors'
import { letterBackground, letterColor, shadingColor } from '../text/drawing/text-colors'
import { updateInterfaceState as collectLinks, type HyperlinkProps } from '../text/paragraph/interface-items'
import { CParagraphProps } from '../text/props/paragraph-props'
import { CRunProps } from '../text/props/run-props'
import type { CBlockContainer } from './block-container'
import { getCurrentParagraph } from './container-cursor'
import { getSelectedLooks, getSelectionParagraphProps, getSelectionTextProps } from './property-queries'
import { colorValueOf, type ColorValue } from './text-properties'

/**
 * Formatting at the cursor, or what the selected text has in common. In `text` and `paragraph`, properties that differ
 * are undefined.
 */
export interface TextFormat {
  readonly text: Readonly<CRunProps>
  /** Space between characters, in mm. Undefined if it differs. */
  readonly letterSpacing: number | undefined
  /** Text colour. Null if it is automatic or differs. */
  readonly color: ColorValue
  /**
   * Colour of the highlight, or else of the shading behind the letters. Null if there is none, undefined if it differs.
   */
  readonly highlight: ColorValue | undefined
  readonly paragraph: Readonly<CParagraphProps>
  /** Colour behind the paragraph. Null if there is none, or if it differs. */
  readonly background: ColorValue
  readonly link: HyperlinkProps | undefined
}

/** Returns the formatting of the selected text. */
export function getTextFormat(text: CBlockContainer, context: ColorContext): TextFormat {
  const current = getCurrentParagraph(text)
  let link: HyperlinkProps | undefined
  if (current) collectLinks(current, { onHyperlink: found => (link = found) })
  const ofText = getSelectionTextProps(text) ?? new CRunProps()
  const looks = getSelectedLooks(text)
  const letterSpacings = new Set(Array.from(looks, ({ Spacing: spacing = 0 }) => spacing))
  const [letterSpacing] = letterSpacings
  const paragraph = getSelectionParagraphProps(text) ?? new CParagraphProps()
  return {
    text: ofText,
    letterSpacing: letterSpacings.size === 1 ? letterSpacing : undefined,
    color: colorValueOf(letterColor(ofText, context)),
    highlight: commonHighlight(looks, context),
    paragraph,
    background: colorValueOf(shadingColor(paragraph.Shd, context)),
    link,
  }
}

/** Returns the colour behind letters with these looks. Null if there is none, undefined if it differs. */
export function commonHighlight(looks: Iterable<Readonly<CRunProps>>, context: ColorContext): TextFormat['highlight'] {
  const [first = null, ...others] = Array.from(looks, look => colorValueOf(letterBackground(look, context)))
  return others.every(other => String(other) === String(first)) ? first : undefined
}
