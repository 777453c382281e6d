import { noList } from '../props/list-ref'
import { CParagraphProps, formattingFields } from '../props/paragraph-props'
import type { RunPropsRequest } from '../props/run-props'
import { CShading } from '../props/shading-border-measure'
import { positionTolerance } from '../props/text-constants'
import { compileStyleProps } from '../styles/compile-style-props'
import { StyleType } from '../styles/style-props'
import { compiledProps, noParagraphProps, surroundingsOf } from './compiled-props'
import type { CParagraph } from './paragraph'
import { applyRunProps } from './paragraph-run-props'
import {
  leftBehindList,
  setAllPr,
  setBorders,
  setBullet,
  setFramePr,
  setListRef,
  setNumPr,
  setParagraphIndent,
  setPStyleValue,
  setShd,
  setTabs,
} from './paragraph-setters'

/**
 * Sets the style of the paragraph; null, undefined or the default style removes it. Direct formatting is
 * removed too, unless `keepsDirect` is set or `styleId` is null. Without it, the paragraph stays in its list only if the
 * new style is the one for list items.
 */
export function setParagraphStyle(
  paragraph: CParagraph,
  styleId: string | null | undefined,
  { keepsDirect = false } = {},
): void {
  const { Paragraph: defaultStyle, ListParagraph } = surroundingsOf(paragraph).styles.props
  setPStyleValue(paragraph, styleId === defaultStyle ? undefined : (styleId ?? undefined))
  if (keepsDirect || styleId === null) return
  setFramePr(paragraph, undefined)
  if (styleId === undefined || styleId !== ListParagraph) setNumPr(paragraph, null)
  setPlainFields(paragraph, noParagraphProps)
  setBorders(paragraph, noParagraphProps.Brd)
}

/** Returns the id of the style for text after the paragraph. Undefined if that is the paragraph's own style. */
export function followingStyle(paragraph: CParagraph): string | undefined {
  const { styles } = surroundingsOf(paragraph)
  const { PStyle: id } = paragraph.pr
  const next = id === undefined ? undefined : styles.get(id)?.props.Next
  return next !== undefined && next !== id && styles.get(next) ? next : undefined
}

const withRules: ReadonlySet<string> = new Set(['NumPr', 'PStyle', 'Bullet', 'Brd'])
const plainFields = formattingFields.filter(({ name }) => !withRules.has(name))

/** Sets the fields that have no special rules. Fields that `props` doesn't contain are removed. */
function setPlainFields(paragraph: CParagraph, props: Readonly<CParagraphProps>): void {
  const next = paragraph.pr.copy()
  for (const { get, set } of plainFields) set(next, get(props))
  setAllPr(paragraph, next)
}

/** Makes the paragraph look like the plain text around it. Shading and tab stops of the style are switched off too. */
export function clearParagraphFormatting(paragraph: CParagraph): void {
  if (paragraph.isInDocument) {
    setParagraphStyle(paragraph, plainStyleId(paragraph) ?? null, { keepsDirect: true })
    removeFromList(paragraph)
  } else {
    setBullet(paragraph, undefined)
  }
  const { Shd, Tabs } = paragraph.pr
  setPlainFields(paragraph, new CParagraphProps({ Shd, Tabs }))
  setBorders(paragraph, noParagraphProps.Brd)
  setShd(paragraph, new CShading(), true)
  setTabs(paragraph, [])
}

function plainStyleId(paragraph: CParagraph): string | undefined {
  const { parent } = paragraph
  const name = parent?.getHeaderFooterKind() ?? (parent?.isInNote() ? 'footnote text' : undefined)
  return name === undefined ? undefined : surroundingsOf(paragraph).styles.findIdByName(name)
}

/**
 * Removes the paragraph from its list, even if the list comes from its style. Items of lower levels stay indented. Those
 * of the first level without indents of their own get those of their style, unless they would move the text into the
 * margin. The style for list items is removed too.
 */
export function removeFromList(paragraph: CParagraph): void {
  const { styles, numbering } = surroundingsOf(paragraph)
  const { PStyle: styleId, NumPr: old } = paragraph.pr
  const { Ind: inList } = compiledProps(paragraph).ParaPr
  const ofStyle = compileStyleProps(styles, styleId, StyleType.Paragraph).ParaPr.NumPr
  setListRef(paragraph, ofStyle && !ofStyle.isNone ? noList : undefined)
  if (old && !old.isNone) {
    const { Left, FirstLine = 0 } = paragraph.pr.Ind
    const level = numbering?.findList(old)?.getLevel(old.Lvl ?? 0).ParaPr.Ind
    if (Math.abs(FirstLine) < positionTolerance) {
      if (level?.Left !== undefined) {
        const next = leftBehindList(inList, level)
        if (next > positionTolerance || paragraph.pr.Ind.hasAny())
          setParagraphIndent(paragraph, { Left: next, FirstLine: 0 })
      }
    } else if (FirstLine < 0) {
      setParagraphIndent(paragraph, { FirstLine: 0 })
    } else if (Left !== undefined) {
      setParagraphIndent(paragraph, { Left: Left + FirstLine, FirstLine: 0 })
    }
  }
  if (styleId !== undefined && styleId === styles.props.ListParagraph) setPStyleValue(paragraph, undefined)
  const isInMargin = (compiledProps(paragraph).ParaPr.Ind.Left ?? 0) < 0
  if (old && !old.isNone && isInMargin && paragraph.pr.Ind.Left === undefined)
    setParagraphIndent(paragraph, { Left: 0 })
}

/**
 * Gives the paragraph the formatting of another one. Properties that are not set there are removed, except for borders.
 * Applying the paragraph's own formatting changes nothing.
 */
export function setFromRecord(
  paragraph: CParagraph,
  { TextPr, ParaPr }: { readonly TextPr?: RunPropsRequest; readonly ParaPr?: Readonly<CParagraphProps> },
): void {
  if (TextPr) applyRunProps(paragraph, TextPr)
  if (!ParaPr) return
  const { NumPr: list, Brd: borders } = ParaPr
  if (paragraph.isInDocument) {
    setParagraphStyle(paragraph, ParaPr.PStyle ?? null, { keepsDirect: true })
    // Without a list of its own, the paragraph has the list of its style.
    setNumPr(paragraph, list?.NumId ?? null, list?.Lvl)
    if (borders.hasAny()) setBorders(paragraph, borders)
  } else {
    setBullet(paragraph, ParaPr.Bullet)
  }
  // The tab stops in `ParaPr` are already differences from the style.
  setPlainFields(paragraph, ParaPr)
}
