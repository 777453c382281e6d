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
 * Gives the paragraph a style; null, or the default one, takes its own away. Its own formatting goes too, unless it
 * `keepsDirect` formatting. A list stays with the style that documents have for list items.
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

const withRules: ReadonlySet<string> = new Set(['NumPr', 'PStyle', 'Bullet', 'Brd'])
const plainFields = formattingFields.filter(({ name }) => !withRules.has(name))

/** Sets the fields that no rule of their own guides. What `given` does not set, the paragraph loses. */
function setPlainFields(paragraph: CParagraph, given: Readonly<CParagraphProps>): void {
  const next = paragraph.pr.copy()
  for (const { get, set } of plainFields) set(next, get(given))
  setAllPr(paragraph, next)
}

/** The paragraph looks like the plain text around it: shading and tab stops of the style are switched off too. */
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
 * Takes the paragraph out of its list, also where its style puts it into one. Text with indents of its own stays where it
 * is; other text goes where its style has it.
 */
export function removeFromList(paragraph: CParagraph): void {
  const { styles, numbering } = surroundingsOf(paragraph)
  const { PStyle: styleId, NumPr: old } = paragraph.pr
  const { Left: compiledLeft = 0, FirstLine: compiledFirst = 0 } = compiledProps(paragraph).ParaPr.Ind
  const ofStyle = compileStyleProps(styles, styleId, StyleType.Paragraph).ParaPr.NumPr
  setListRef(paragraph, ofStyle && !ofStyle.isNone ? noList : undefined)
  if (old && !old.isNone && paragraph.pr.Ind.hasAny()) {
    const { Left, FirstLine = 0 } = paragraph.pr.Ind
    const level = numbering?.findList(old)?.getLevel(old.Lvl ?? 0).ParaPr.Ind
    if (Math.abs(FirstLine) < positionTolerance) {
      if (level?.Left !== undefined) {
        const start = compiledLeft + compiledFirst
        const hanging = Math.abs(level.FirstLine ?? 0)
        setParagraphIndent(paragraph, { Left: start < 0 ? start : Math.max(0, start - hanging), FirstLine: 0 })
      }
    } else if (FirstLine < 0) {
      setParagraphIndent(paragraph, { FirstLine: 0 })
    } else if (Left !== undefined) {
      setParagraphIndent(paragraph, { Left: Left + FirstLine, FirstLine: 0 })
    }
  }
  if (styleId !== undefined && styleId === styles.props.ListParagraph) setPStyleValue(paragraph, undefined)
}

/**
 * Gives the paragraph the formatting of another one: what is not set there, it loses, except for borders. With its own
 * formatting nothing changes.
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
    // Without a list, that of the style holds.
    setNumPr(paragraph, list?.NumId ?? null, list?.Lvl)
    if (borders.hasAny()) setBorders(paragraph, borders)
  } else {
    setBullet(paragraph, ParaPr.Bullet)
  }
  // The tab stops among them are differences from the style already.
  setPlainFields(paragraph, ParaPr)
}
