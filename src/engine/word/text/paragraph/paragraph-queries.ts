import type { CFieldCharGroup } from '../fields/complex-field'
import { complexFieldsAt } from '../fields/fields-at-cursor'
import { RunElementKind, type ParagraphItem } from '../item-contract'
import type { CListRef } from '../props/list-ref'
import { ReviewType } from '../props/review-info'
import type { CRunProps } from '../props/run-props'
import type { CRunElement } from '../run/run-element'
import type { CParagraphContentPos } from '../cursor/content-pos'
import { getContentPos, selectedItems } from '../cursor/paragraph-selection'
import { elementBefore, elementBehind, placeAt } from '../cursor/text-walk'
import { surroundingsOf } from './compiled-props'
import type { CParagraph } from './paragraph'
import { isItemParent, runsOf } from './paragraph-content'

/** The items and fields at the cursor or in the selection. */
export interface SelectedElementsInfo {
  /** Whether items are also listed if several of them are selected. */
  readonly visitsAll?: boolean
  paragraph?: CParagraph
  /** The selected items, or those around the cursor with the outermost first. */
  items: ParagraphItem[]
  /** The page number or page count beside the cursor. */
  pageField?: CRunElement
  /** Fields around the cursor that consist of characters in the text, with the innermost last. */
  fields: readonly CFieldCharGroup[]
}

export function getSelectedElementsInfo(
  paragraph: CParagraph,
  info: SelectedElementsInfo = { items: [], fields: [] },
  position?: CParagraphContentPos,
): SelectedElementsInfo {
  const { content, selection, applyToAll } = paragraph
  info.paragraph = paragraph
  if (applyToAll && !position) {
    if (info.visitsAll) info.items.push(...content)
    return info
  }
  const at = position ?? getContentPos(paragraph, selection.isUsed ? 'selectionStart' : 'cursor')
  const place = placeAt(paragraph, at)
  const around = place ? complexFieldsAt(paragraph, place) : []
  info.fields = [...new Set([...info.fields, ...around])]
  const [first, last] = selectedItems(paragraph)
  if (selection.isUsed && !position && first !== last) {
    if (info.visitsAll) info.items.push(...content.slice(first, last + 1))
    return info
  }
  let items: readonly ParagraphItem[] = content
  for (let level = 0; ; level++) {
    const item = items[at.get(level)]
    if (!item) break
    info.items.push(item)
    if (!isItemParent(item)) break
    items = item.content
  }
  const beside = place && !selection.isUsed ? [elementBefore(place)?.element, elementBehind(place)?.element] : []
  const pageField = beside.find(
    element => element?.kind === RunElementKind.PageNumber || element?.kind === RunElementKind.PageCount,
  )
  if (pageField) info.pageField = pageField
  return info
}

export interface ParagraphFilter {
  /** Whether paragraphs in drawings are left out. */
  readonly withoutDrawings?: boolean
  /** Whether paragraphs are left out if their marks were removed while changes were tracked. */
  readonly withoutRemoved?: boolean
  /** Lists in which the paragraphs can be. A reference without a level includes all levels. */
  readonly lists?: readonly Readonly<CListRef>[]
  readonly styleIds?: readonly string[]
  readonly isSelected?: boolean
}

/** Adds the paragraphs in the text's drawings and the paragraph itself to `found`, if they pass the filter. */
export function collectParagraphs(
  paragraph: CParagraph,
  filter: ParagraphFilter = {},
  found: CParagraph[] = [],
): CParagraph[] {
  if (!filter.withoutDrawings) {
    for (const { elements } of runsOf(paragraph)) {
      for (const element of elements) {
        for (const inner of element.getParagraphs?.() ?? []) collectParagraphs(inner, filter, found)
      }
    }
  }
  if (isWanted(paragraph, filter)) found.push(paragraph)
  return found
}

function isWanted(paragraph: CParagraph, { withoutRemoved, lists, styleIds, isSelected }: ParagraphFilter): boolean {
  const { numPr, pr, selection, reviewInfo } = paragraph
  if (withoutRemoved && reviewInfo?.Type === ReviewType.Removed) return false
  const isInList = lists?.some(({ NumId, Lvl }) => numPr?.NumId === NumId && (Lvl === undefined || Lvl === numPr?.Lvl))
  if (isInList === false) return false
  if (styleIds && !styleIds.includes(pr.PStyle ?? '')) return false
  return !isSelected || selection.isUsed
}

/**
 * Whether the paragraph, its mark or any of its text has one of the styles. A paragraph without a style has the default
 * style.
 */
export function usesStyle(paragraph: CParagraph, styleIds: ReadonlySet<string | undefined>): boolean {
  const { pr, markPr } = paragraph
  const { styles } = surroundingsOf(paragraph)
  const isOfText = ({ RStyle }: Readonly<CRunProps>): boolean => RStyle !== undefined && styleIds.has(RStyle)
  return (
    (pr.PStyle !== undefined && styleIds.has(pr.PStyle)) ||
    (!styles.get(pr.PStyle) && styleIds.has(styles.props.Paragraph)) ||
    isOfText(markPr) ||
    [...runsOf(paragraph)].some(run => isOfText(run.pr))
  )
}

/**
 * Returns the nearest element after or before the cursor that passes the test. Without `fromCursor`, returns the first
 * or last such element of the paragraph.
 */
export function findNextTarget(
  paragraph: CParagraph,
  isTarget: (element: CRunElement) => boolean,
  { forward, fromCursor }: { readonly forward: boolean; readonly fromCursor: boolean },
): CRunElement | undefined {
  const cursor = placeAt(paragraph, getContentPos(paragraph, paragraph.selection.isUsed ? 'selectionEnd' : 'cursor'))
  const runs = [...runsOf(paragraph)]
  const index = fromCursor && cursor ? runs.indexOf(cursor.run) : -1
  const elements = runs.flatMap((run, i) => {
    if (index < 0) return run.elements
    if (i === index) return forward ? run.elements.slice(cursor!.position) : run.elements.slice(0, cursor!.position)
    return forward === i > index ? run.elements : []
  })
  return forward ? elements.find(isTarget) : elements.findLast(isTarget)
}
