import { recordedFields, setFields, type RecordedField } from '../../../common/base/records/recorded-fields'
import type { ChangeRequest } from '../../../common/base/records/records'
import { CParagraphIndent, CParagraphSpacing } from '../props/indent-spacing'
import { levelIndexes } from '../props/levels'
import { listRef, type CListRef } from '../props/list-ref'
import type { CParagraphBorders, CParagraphProps } from '../props/paragraph-props'
import { CBorder, CShading } from '../props/shading-border-measure'
import { differentStops, type CTabStops } from '../props/tab-stops'
import { positionTolerance } from '../props/text-constants'
import { trackChanges } from '../props/track-changes-state'
import { trackedPropsChange } from '../run/run-review'
import { compiledProps, surroundingsOf } from './compiled-props'
import { isNewParagraph } from './new-paragraph'
import type { CParagraph } from './paragraph'
import { borderFields, indentFields, paragraphFields, paragraphProps, paragraphSection } from './paragraph-changes'
import { ParagraphDFH } from './paragraph-dfh'

/**
 * Makes a change. While changes are tracked, the paragraph keeps its properties from before the first change, unless it
 * is new itself.
 */
function track(paragraph: CParagraph, change: () => void): void {
  const { pr: before } = paragraph
  const isTracked = trackChanges.isOn && paragraph.isInDocument && !before.PrChange && !isNewParagraph(paragraph)
  change()
  if (isTracked && paragraph.pr !== before) paragraphFields.PrChange.set(paragraph, trackedPropsChange(before))
}

type Setter<Value> = (paragraph: CParagraph, value: Value) => void

function setter<Value>(field: RecordedField<CParagraph, Value>): Setter<Value> {
  return (paragraph, value) => track(paragraph, () => field.set(paragraph, value))
}

// Undefined removes a property, so that the paragraph has that of its style again.
export const setPr = setter(paragraphProps)
export const setContextualSpacing = setter(paragraphFields.ContextualSpacing)
export const setJc = setter(paragraphFields.Jc)
export const setKeepLines = setter(paragraphFields.KeepLines)
export const setKeepNext = setter(paragraphFields.KeepNext)
export const setPageBreakBefore = setter(paragraphFields.PageBreakBefore)
export const setWidowControl = setter(paragraphFields.WidowControl)
export const setBorders = setter(paragraphFields.Brd)
export const setFramePr = setter(paragraphFields.FramePr)
export const setPStyleValue = setter(paragraphFields.PStyle)
export const setBidi = setter(paragraphFields.Bidi)
export const setBullet = setter(paragraphFields.Bullet)
export const setOutlineLevel = setter(paragraphFields.ExtraParaValue)
export const setLvl = setter(paragraphFields.Lvl)
export const setDefaultRunPr = setter(paragraphFields.DefaultRunPr)
/** Sets the section that ends with the paragraph. */
export const setSectPr = setter(paragraphSection)

/**
 * Sets all properties, with a separate change for each one that differs. Other users can then change the remaining
 * properties at the same time.
 */
export function setAllPr(paragraph: CParagraph, next: Readonly<CParagraphProps>): void {
  track(paragraph, () => {
    setFields(indentFields, paragraph, next.Ind)
    setFields(borderFields, paragraph, next.Brd)
    setFields(paragraphFields, paragraph, next)
    // A few properties have no change number of their own.
    paragraphProps.set(paragraph, next)
  })
}

export function copyPr(from: CParagraph, to: CParagraph): void {
  setPr(to, from.pr)
}

/** Sets the paragraph's own list. `noList` keeps it out of the list of its style. */
export const setListRef = setter(paragraphFields.NumPr)

/**
 * Puts the paragraph into a list, or changes its list. When it enters one, it loses an indent of its first line, which
 * would move the number from its place, and a left indent that leaves no room for the number or comes from such a list.
 */
export function enterList(paragraph: CParagraph, reference: Readonly<CListRef>): void {
  track(paragraph, () => {
    const { numPr: before } = paragraph
    const isNew = !before || before.isNone
    const { FirstLine: ownFirstLine = -1 } = paragraph.pr.Ind
    if (isNew && ownFirstLine >= 0) indentFields.FirstLine.set(paragraph, undefined)
    paragraphFields.NumPr.set(paragraph, reference)
    const { Left = 0, FirstLine = 0 } = compiledProps(paragraph).ParaPr.Ind
    const list = surroundingsOf(paragraph).numbering?.findList(reference)
    const isFromList = levelIndexes.some(index => {
      const level = list?.getLevel(index).ParaPr.Ind
      return level && Math.abs(leftBehindList(level, level) - Left) < positionTolerance
    })
    const isDropped = (ownFirstLine === 0 && isFromList) || Left + FirstLine < -positionTolerance
    if (isNew && isDropped) indentFields.Left.set(paragraph, undefined)
  })
}

/** Returns the left indent that an item keeps when it leaves its list, in mm. `level` has the indents of its level. */
export function leftBehindList(
  { Left = 0, FirstLine = 0 }: Readonly<CParagraphIndent>,
  level: Readonly<CParagraphIndent>,
): number {
  const start = Left + FirstLine
  return start < 0 ? start : Math.max(0, start - Math.abs(level.FirstLine ?? 0))
}

/**
 * Puts the paragraph into a list. A level outside 0 to 8 becomes 0. With null, the paragraph's own list reference is
 * removed.
 */
export function setNumPr(paragraph: CParagraph, listId: string | null, level = 0): void {
  setListRef(paragraph, listId === null ? undefined : listRef(listId, level))
}

/** Sets the indents that `ind` contains. The others are kept, or removed with `force`. */
export function setParagraphIndent(
  paragraph: CParagraph,
  ind: ChangeRequest<typeof CParagraphIndent.rows>,
  force = false,
): void {
  track(paragraph, () => {
    for (const name of ['FirstLine', 'Left', 'Right'] as const) {
      const value = ind[name] ?? undefined
      if (value !== undefined || force) indentFields[name].set(paragraph, value)
    }
  })
}

/** Sets the spacing properties that `spacing` contains. The others are kept, or removed with `force`. */
export function setSpacing(paragraph: CParagraph, spacing: Readonly<CParagraphSpacing>, force = false): void {
  const next = force ? spacing : paragraph.pr.Spacing.copy().merge(spacing)
  track(paragraph, () => paragraphFields.Spacing.set(paragraph, next))
}

const noShading = new CShading().share()

/**
 * Recorded setters for single properties of a shading. The paragraph must already have a shading, which `setShd`
 * ensures.
 */
const shadingFields = recordedFields(
  CShading,
  {
    get: (paragraph: CParagraph): Readonly<CShading> => paragraph.pr.Shd ?? noShading,
    put: (paragraph, shading) => paragraphFields.Shd.put(paragraph, shading),
    isTarget: paragraphFields.Shd.isTarget,
  },
  {
    Value: ParagraphDFH.ShdValue,
    Color: ParagraphDFH.ShdColor,
    Unifill: ParagraphDFH.ShdUnifill,
    ThemeFill: ParagraphDFH.ShdThemeFill,
    Fill: ParagraphDFH.ShdFill,
  },
)

/**
 * Sets the shading properties that `shadingProps` contains. The others are kept, or removed with `force`. Without
 * `shadingProps`, the shading is removed.
 */
export function setShd(paragraph: CParagraph, shadingProps: object | undefined, force = false): void {
  if (!shadingProps) {
    track(paragraph, () => paragraphFields.Shd.set(paragraph, undefined))
    return
  }
  const shading = new CShading().setFromObject(shadingProps)
  track(paragraph, () => {
    if (!paragraph.pr.Shd) paragraphFields.Shd.set(paragraph, new CShading())
    if (force || shading.Value !== undefined) shadingFields.Value.set(paragraph, shading.Value)
    if (force || shading.Color) shadingFields.Color.set(paragraph, shading.Color)
    if (force || shading.Unifill) shadingFields.Unifill.set(paragraph, shading.Unifill)
    if (force || shading.ThemeFill) shadingFields.ThemeFill.set(paragraph, shading.ThemeFill)
    if (force || shading.Fill) shadingFields.Fill.set(paragraph, shading.Fill)
  })
}

/**
 * Sets the tab stops that the paragraph has in total. Only the differences from its style are stored. If `tabs` is
 * undefined, the tab stops of the style apply.
 */
export function setTabs(paragraph: CParagraph, tabs: CTabStops | undefined): void {
  if (tabs === paragraph.pr.Tabs) return
  const differences = tabs && differentStops(tabs, compiledProps(paragraph).styleTabs)
  track(paragraph, () => paragraphFields.Tabs.set(paragraph, differences))
}

export function setBorder(
  paragraph: CParagraph,
  border: Readonly<CBorder> | undefined,
  side: keyof typeof CParagraphBorders.rows,
): void {
  track(paragraph, () => borderFields[side].set(paragraph, border))
}
