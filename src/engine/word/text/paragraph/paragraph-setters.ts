import { recordedFields, setFields, type RecordedField } from '../../../common/base/records/recorded-fields'
import type { ChangeRequest } from '../../../common/base/records/records'
import { CParagraphIndent, CParagraphSpacing } from '../props/indent-spacing'
import { listRef } from '../props/list-ref'
import type { CParagraphBorders, CParagraphProps } from '../props/paragraph-props'
import { CBorder, CShading } from '../props/shading-border-measure'
import { CTabStop, findTabStop, TabKind, type CTabStops } from '../props/tab-stops'
import { trackChanges } from '../props/track-changes-state'
import { trackedPropsChange } from '../run/run-review'
import { compiledProps } from './compiled-props'
import type { CParagraph } from './paragraph'
import { borderFields, indentFields, paragraphFields, paragraphProps, paragraphSection } from './paragraph-changes'
import { ParagraphDFH } from './paragraph-dfh'

/** While changes are tracked, the paragraph remembers its properties from before the first one. */
function track(paragraph: CParagraph, change: () => void): void {
  const { pr: before } = paragraph
  const isTracked = trackChanges.isOn && paragraph.isInDocument && !before.PrChange
  change()
  if (isTracked && paragraph.pr !== before) paragraphFields.PrChange.set(paragraph, trackedPropsChange(before))
}

type Setter<Value> = (paragraph: CParagraph, value: Value) => void

function setter<Value>(field: RecordedField<CParagraph, Value>): Setter<Value> {
  return (paragraph, value) => track(paragraph, () => field.set(paragraph, value))
}

// Undefined takes a property away: the paragraph has that of its style again.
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
export const setOutlineLevel = setter(paragraphFields.ExtraParaValue)
export const setBidi = setter(paragraphFields.Bidi)
export const setBullet = setter(paragraphFields.Bullet)
export const setLvl = setter(paragraphFields.Lvl)
export const setDefaultRunPr = setter(paragraphFields.DefaultRunPr)
/** The section that ends with the paragraph. */
export const setSectPr = setter(paragraphSection)

/** Gives the paragraph these properties with a change for each that differs, so that others can change the rest meanwhile. */
export function setAllPr(paragraph: CParagraph, next: Readonly<CParagraphProps>): void {
  track(paragraph, () => {
    setFields(indentFields, paragraph, next.Ind)
    setFields(borderFields, paragraph, next.Brd)
    setFields(paragraphFields, paragraph, next)
    // Few fields have no number of their own.
    paragraphProps.set(paragraph, next)
  })
}

export function copyPr(from: CParagraph, to: CParagraph): void {
  setPr(to, from.pr)
}

/** The list that the paragraph names itself; `noList` keeps it out of that of its style. */
export const setListRef = setter(paragraphFields.NumPr)

/** Puts the paragraph into a list; a level outside 0 to 8 becomes 0. Null takes away what the paragraph says itself. */
export function setNumPr(paragraph: CParagraph, listId: string | null, level = 0): void {
  setListRef(paragraph, listId === null ? undefined : listRef(listId, level))
}

/** What `ind` does not give stays as it is; with `force`, the paragraph loses it. */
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

/** What `spacing` does not give stays as it is; with `force`, the paragraph loses it. */
export function setSpacing(paragraph: CParagraph, spacing: Readonly<CParagraphSpacing>, force = false): void {
  const next = force ? spacing : paragraph.pr.Spacing.copy().merge(spacing)
  track(paragraph, () => paragraphFields.Spacing.set(paragraph, next))
}

const noShading = new CShading().share()

/** Only for paragraphs that have a shading: `setShd` gives them one first. */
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

/** What the object does not give stays as it is; with `force`, the shading loses it. Without an object, there is none. */
export function setShd(paragraph: CParagraph, given: object | undefined, force = false): void {
  if (!given) {
    track(paragraph, () => paragraphFields.Shd.set(paragraph, undefined))
    return
  }
  const shading = new CShading().setFromObject(given)
  track(paragraph, () => {
    if (!paragraph.pr.Shd) paragraphFields.Shd.set(paragraph, new CShading())
    if (force || shading.Value !== undefined) shadingFields.Value.set(paragraph, shading.Value)
    if (force || shading.Color) shadingFields.Color.set(paragraph, shading.Color)
    if (force || shading.Unifill) shadingFields.Unifill.set(paragraph, shading.Unifill)
    if (force || shading.ThemeFill) shadingFields.ThemeFill.set(paragraph, shading.ThemeFill)
    if (force || shading.Fill) shadingFields.Fill.set(paragraph, shading.Fill)
  })
}

/** The paragraph has exactly these tab stops from now on. It keeps only what its style has otherwise. */
export function setTabs(paragraph: CParagraph, tabs: CTabStops | undefined): void {
  if (tabs === paragraph.pr.Tabs) return
  const { styleTabs } = compiledProps(paragraph)
  const added = tabs?.filter(stop => !findTabStop(styleTabs, stop.Pos ?? 0)?.isEqual(stop)) ?? []
  const removed = styleTabs.filter(({ Pos = 0, Value }) => Value !== TabKind.Clear && tabs && !findTabStop(tabs, Pos))
  const differences = [...added, ...removed.map(({ Pos }) => new CTabStop({ Pos, Value: TabKind.Clear }))]
  track(paragraph, () => paragraphFields.Tabs.set(paragraph, tabs && differences))
}

export function setBorder(
  paragraph: CParagraph,
  border: Readonly<CBorder> | undefined,
  side: keyof typeof CParagraphBorders.rows,
): void {
  track(paragraph, () => borderFields[side].set(paragraph, border))
}
