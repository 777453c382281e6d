import type { Change } from '../../../common/base/history/change'
import { ContentChange, RecordedList } from '../../../common/base/history/content-change'
import { ofClass } from '../../../common/base/history/zyl-dfh'
import type { RegisteredObject } from '../../../common/base/object-registry'
import { recordedFields, recordedValue, type Accessor } from '../../../common/base/records/recorded-fields'
import { nested, reference } from '../../../common/base/records/records'
import type { ItemParent, ParagraphItem, SectionProps } from '../item-contract'
import { CParagraphIndent } from '../props/indent-spacing'
import { level } from '../props/levels'
import { CParagraphBorders, CParagraphProps } from '../props/paragraph-props'
import { CParagraphItemBase } from '../run/paragraph-item-base'
import { isParagraphItem, isTextRun } from '../cursor/content-pos'
import { fixPositionsAfterInsert, fixPositionsAfterRemove } from '../cursor/paragraph-positions'
import { noParagraphProps, surroundingsOf } from './compiled-props'
import type { CParagraph } from './paragraph'
import { ParagraphDFH } from './paragraph-dfh'

const isParagraph = ofClass(ParagraphDFH.Paragraph)

/** Recorded changes of a paragraph's items. The cursor and the selection move with the items. */
export const paragraphItems = new RecordedList<CParagraph, ParagraphItem>({
  addType: ParagraphDFH.AddItems,
  removeType: ParagraphDFH.RemoveItems,
  isTarget: isParagraph,
  form: reference(isParagraphItem),
  items: paragraph => paragraph.content,
  accepts: (paragraph, item) => item.parent === undefined && !holdsText(item, paragraph),
  insert: putIn,
  remove: takeOut,
  after: paragraph => paragraph.onContentChanged(paragraph.firstChangedLine),
})

/** Whether a change adds only marks and runs without text, so that all lines look the same as before. */
export function isMarksOnly(change: Change): boolean {
  if (change.type !== ParagraphDFH.AddItems || !(change instanceof ContentChange)) return false
  const items: readonly unknown[] = change.items
  return items.every(item => {
    if (typeof item !== 'object' || item === null || !isParagraphItem(item)) return false
    return item.itemKind === 'commentMark' || item.itemKind === 'bookmark' || (isTextRun(item) && item.isEmpty())
  })
}

/** Whether the paragraph is inside the item, for example in the text of a drawing. */
export function holdsText(item: ParagraphItem, paragraph: CParagraph | undefined): boolean {
  for (let holder = paragraph?.parent?.holder; holder; holder = holder.paragraph?.parent?.holder) {
    let next: ParagraphItem | ItemParent | undefined = holder
    while (next && next !== item) next = isParagraphItem(next) ? next.parent : undefined
    if (next) return true
  }
  return false
}

function putIn(paragraph: CParagraph, position: number, added: readonly ParagraphItem[]): void {
  markChanged(paragraph, position)
  paragraph.putIn(position, added)
  fixPositionsAfterInsert(paragraph, position, added.length)
}

function takeOut(paragraph: CParagraph, position: number, count: number): void {
  markChanged(paragraph, position)
  fixPositionsAfterRemove(paragraph, position, paragraph.takeOut(position, count))
}

/** Marks the lines from the change on as changed. The first one is the line in which the previous item ends. */
function markChanged(paragraph: CParagraph, position: number): void {
  let line = 0
  for (let i = position - 1; i >= 0; i--) {
    const item = paragraph.content[i]
    if (!(item instanceof CParagraphItemBase) || item.startLine < 0) continue
    line = Math.max(item.startLine + item.lineRanges.lineCount - 1, 0)
    break
  }
  paragraph.firstChangedLine = Math.min(paragraph.firstChangedLine, line)
}

/** Counter that increases whenever a paragraph may have become a heading, or a heading of another level. */
export const headingChanges = { count: 0 }

const accessor: Accessor<CParagraph, Readonly<CParagraphProps>> = {
  isTarget: isParagraph,
  get: paragraph => paragraph.pr,
  // A damaged change can have no properties.
  put(paragraph, props: Readonly<CParagraphProps> | undefined) {
    const before = paragraph.pr
    paragraph.pr = props ?? noParagraphProps
    const isSameLevel = before.ExtraParaValue === paragraph.pr.ExtraParaValue
    if (!isSameLevel || before.PStyle !== paragraph.pr.PStyle) headingChanges.count++
    if (listFields.some(name => before[name] !== paragraph.pr[name])) tellLists(paragraph, before)
  },
  after: paragraph => paragraph.onContentChanged(),
}

/**
 * Properties that can change the list of a paragraph. A tracked change is one of them, because it contains the previous
 * list.
 */
const listFields = ['NumPr', 'PStyle', 'PrChange'] as const

/** Reports the lists that the paragraph was or is in, because their numbers are out of date from this paragraph on. */
function tellLists(paragraph: CParagraph, before: Readonly<CParagraphProps>): void {
  const surroundings = surroundingsOf(paragraph)
  const lists = new Set<string>()
  for (const props of [before, before.PrChange?.before, paragraph.pr, paragraph.pr.PrChange?.before]) {
    const list = props && surroundings.numbering?.findList(surroundings.paragraph(props).ParaPr.NumPr)
    if (list) lists.add(list.id)
  }
  if (lists.size > 0) paragraph.parent?.onListsChanged?.(paragraph, lists)
}

export const paragraphProps = recordedValue(ParagraphDFH.Pr, nested(CParagraphProps), accessor)

/**
 * Recorded setters for single properties. The setters in `paragraph-setters` also keep the previous properties while
 * changes are tracked.
 */
export const paragraphFields = recordedFields(CParagraphProps, accessor, {
  ContextualSpacing: ParagraphDFH.ContextualSpacing,
  Ind: ParagraphDFH.Ind,
  Jc: ParagraphDFH.Jc,
  KeepLines: ParagraphDFH.KeepLines,
  KeepNext: ParagraphDFH.KeepNext,
  PageBreakBefore: ParagraphDFH.PageBreakBefore,
  Spacing: ParagraphDFH.Spacing,
  Shd: ParagraphDFH.Shd,
  Brd: ParagraphDFH.Brd,
  WidowControl: ParagraphDFH.WidowControl,
  Tabs: ParagraphDFH.Tabs,
  NumPr: ParagraphDFH.NumPr,
  PStyle: ParagraphDFH.PStyle,
  FramePr: ParagraphDFH.FramePr,
  ExtraParaValue: ParagraphDFH.OutlineLevel,
  DefaultRunPr: ParagraphDFH.DefaultRunPr,
  Bullet: ParagraphDFH.Bullet,
  Lvl: ParagraphDFH.Lvl,
  Bidi: ParagraphDFH.Bidi,
  PrChange: ParagraphDFH.PrChange,
})

export const indentFields = recordedFields(CParagraphIndent, paragraphFields.Ind, {
  FirstLine: ParagraphDFH.IndFirstLine,
  Left: ParagraphDFH.IndLeft,
  Right: ParagraphDFH.IndRight,
})

export const borderFields = recordedFields(CParagraphBorders, paragraphFields.Brd, {
  Between: ParagraphDFH.BrdBetween,
  Bottom: ParagraphDFH.BrdBottom,
  Left: ParagraphDFH.BrdLeft,
  Right: ParagraphDFH.BrdRight,
  Top: ParagraphDFH.BrdTop,
})

function isSection(object: RegisteredObject): object is SectionProps {
  return 'isSection' in object
}

/** Recorded setter for the section that ends with the paragraph. */
export const paragraphSection = recordedValue(ParagraphDFH.SectPr, reference(isSection), {
  isTarget: isParagraph,
  get: (paragraph: CParagraph) => paragraph.sectPr,
  put(paragraph, section) {
    paragraph.sectPr = section
  },
  after: paragraph => paragraph.onContentChanged(),
})

export const presentationLevel = recordedValue(ParagraphDFH.PresentationLevel, level, {
  isTarget: isParagraph,
  get: (paragraph: CParagraph) => paragraph.presentationLevel,
  put(paragraph, next: number | undefined) {
    paragraph.presentationLevel = next ?? 0
  },
  after: paragraph => paragraph.onContentChanged(),
})
