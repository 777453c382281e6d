import type { ColorContext } from '../../common/drawing/format/colors'
import { docColor, letterColor, shadingColor } from '../text/drawing/text-colors'
import { updateInterfaceState as collectLinks, type HyperlinkProps } from '../text/paragraph/interface-items'
import { CParagraphProps } from '../text/props/paragraph-props'
import { CRunProps, HighlightNone } from '../text/props/run-props'
import type { CBlockContainer } from './block-container'
import { getCurrentParagraph } from './container-cursor'
import { getSelectedLooks, getSelectionParagraphProps, getSelectionTextProps } from './property-queries'
import { colorValueOf, type ColorValue } from './text-properties'

/** What stands at the cursor, or what the selected text has in common; what differs there is unset. */
export interface TextFormat {
  readonly text: Readonly<CRunProps>
  /** In mm; undefined where it differs. */
  readonly letterSpacing: number | undefined
  /** Null is the automatic colour. */
  readonly color: ColorValue
  /** Null is none. */
  readonly highlight: ColorValue
  readonly paragraph: Readonly<CParagraphProps>
  /** Behind the paragraph; null is none. */
  readonly background: ColorValue
  readonly link: HyperlinkProps | undefined
}

/** `isOfOne`: a single paragraph is meant. What that leaves open has its usual value; what several leave open may differ. */
export function getTextFormat(text: CBlockContainer, context: ColorContext, isOfOne: boolean): TextFormat {
  const current = getCurrentParagraph(text)
  let link: HyperlinkProps | undefined
  if (current) collectLinks(current, { onHyperlink: found => (link = found) })
  const ofText = getSelectionTextProps(text) ?? new CRunProps()
  const letterSpacings = new Set(Array.from(getSelectedLooks(text), ({ Spacing: spacing = 0 }) => spacing))
  const [letterSpacing] = letterSpacings
  const common = getSelectionParagraphProps(text) ?? new CParagraphProps()
  const paragraph = isOfOne ? new CParagraphProps().setDefaults().merge(common) : common
  const { Highlight: highlight } = ofText
  return {
    text: ofText,
    letterSpacing: letterSpacings.size === 1 ? letterSpacing : undefined,
    color: colorValueOf(letterColor(ofText, context)),
    highlight: highlight && highlight !== HighlightNone ? colorValueOf(docColor(highlight)) : null,
    paragraph,
    background: colorValueOf(shadingColor(paragraph.Shd, context)),
    link,
  }
}
