import type { CParagraph } from '../text/paragraph/paragraph'
import {
  setBidi,
  setContextualSpacing,
  setKeepLines,
  setKeepNext,
  setPageBreakBefore,
  setWidowControl,
} from '../text/paragraph/paragraph-setters'
import { CParagraphSpacing, LineRule } from '../text/props/indent-spacing'
import { Jc } from '../text/props/paragraph-props'
import type { CBlockContainer } from './block-container'
import { visitTargets } from './container-selection'
import { setParagraphAlignment, setParagraphIndent, setParagraphShading, setParagraphSpacing } from './format-commands'
import { getSelectionParagraphProps } from './property-queries'
import { shadingOf, type ColorValue } from './text-properties'

type Text = CBlockContainer

const flag = (set: (paragraph: CParagraph, isOn: boolean) => void) => {
  return (text: Text, isOn: boolean): void => visitTargets(text, paragraph => set(paragraph, isOn))
}

/**
 * Paragraph properties that the app's screens can change, by their names in `zyl_setParagraphProperty`. Lengths are in
 * mm.
 */
export const paragraphProperties = {
  alignment: (text: Text, alignment: Jc): void => setParagraphAlignment(text, alignment),
  leftIndent: (text: Text, Left: number): void => setParagraphIndent(text, { Left }),
  rightIndent: (text: Text, Right: number): void => setParagraphIndent(text, { Right }),
  firstLineIndent: (text: Text, FirstLine: number): void => setParagraphIndent(text, { FirstLine }),
  spaceBefore: (text: Text, Before: number): void =>
    setParagraphSpacing(text, new CParagraphSpacing({ Before, BeforeAutoSpacing: false })),
  spaceAfter: (text: Text, After: number): void =>
    setParagraphSpacing(text, new CParagraphSpacing({ After, AfterAutoSpacing: false })),
  /** Sets the line spacing as a multiple of single spacing. */
  lineSpacing: (text: Text, Line: number): void =>
    setParagraphSpacing(text, new CParagraphSpacing({ Line, LineRule: LineRule.Auto })),
  exactLineHeight: (text: Text, Line: number): void =>
    setParagraphSpacing(text, new CParagraphSpacing({ Line, LineRule: LineRule.Exact })),
  leastLineHeight: (text: Text, Line: number): void =>
    setParagraphSpacing(text, new CParagraphSpacing({ Line, LineRule: LineRule.AtLeast })),
  keepLines: flag(setKeepLines),
  keepNext: flag(setKeepNext),
  pageBreakBefore: flag(setPageBreakBefore),
  widowControl: flag(setWidowControl),
  contextualSpacing: flag(setContextualSpacing),
  rightToLeft: flag(setBidi),
  /** Sets the background colour; null removes it. */
  background: (text: Text, color: ColorValue): void => setParagraphShading(text, shadingOf(color)),
}

type ParagraphProperties = typeof paragraphProperties
export type ParagraphProperty = keyof ParagraphProperties
export type ParagraphPropertyValue = Parameters<ParagraphProperties[ParagraphProperty]>[1]

/** Sets a property of the selected paragraphs by its name. Must be called inside an undo step. */
export function setParagraphProperty(text: Text, name: ParagraphProperty, value: ParagraphPropertyValue): void {
  const change: (text: Text, value: never) => void = paragraphProperties[name]
  Reflect.apply(change, undefined, [text, value])
}

/**
 * Returns the alignment that paragraphs get when the button for `pressed` is used. If they already have that alignment,
 * they return to the start of the line, or are justified if `pressed` is the start.
 */
export function toggledAlignment(text: Text, pressed: Jc): Jc {
  const { Bidi: isRightToLeft, Jc: seen } = getSelectionParagraphProps(text) ?? {}
  const start = isRightToLeft ? Jc.Right : Jc.Left
  return seen !== pressed ? pressed : pressed === start ? Jc.Justify : start
}
