import type { ItemParent, ParagraphItem } from '../item-contract'
import { surroundingsOf } from '../paragraph/compiled-props'
import { correctContent, setContentPos } from '../paragraph/content-correction'
import { findItem, isParagraphItem, isTextRun } from '../cursor/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { isItemParent } from '../paragraph/paragraph-content'
import { getContentPos, isSelectionEmpty, removeSelection } from '../cursor/paragraph-selection'
import { placeAt, type TextPlace } from '../cursor/text-walk'
import { addAtCursor } from '../typing/typing'
import { themeColorFill, WordThemeColor } from '../props/theme-color-fill'
import type { RunPropsRequest } from '../props/run-props'
import { addText } from '../run/run-content'
import { CTextRun } from '../run/text-run'
import { addToContent } from './container-items'
import { CHyperlinkContainer, type HyperlinkTarget } from './hyperlink-container'
import { insertItems, parentsOf, partRun, replaceItem, takeItems } from './item-rows'

export interface NewHyperlink extends HyperlinkTarget {
  /** Stands in the place of what is selected; missing: that becomes the hyperlink. */
  readonly text?: string | undefined
}

/**
 * Makes a hyperlink of what is selected in the paragraph; those inside become part of it. Without a selection it is new text,
 * where the cursor stands. Undefined when there was nothing to enclose.
 */
export function addHyperlink(paragraph: CParagraph, given: NewHyperlink): CHyperlinkContainer | undefined {
  const hasSelection = !isSelectionEmpty(paragraph, { ignoresEndMark: true })
  const isNewText = given.text !== undefined || !hasSelection
  const range = isNewText ? insertText(paragraph, given) : selectedRange(paragraph)
  const link = range && encloseRange(new CHyperlinkContainer(given), ...range)
  if (!link) return undefined
  link.applyRunProps(looksOfLinks(paragraph), true)
  const behind = findItem(link)
  behind?.update(behind.get(behind.depth) + 1, behind.depth)
  if (behind) setContentPos(paragraph, behind, { isExact: true })
  correctContent(paragraph)
  return link
}

type TextRange = readonly [start: TextPlace, end: TextPlace]

function insertText(paragraph: CParagraph, { text, address, anchor }: NewHyperlink): TextRange | undefined {
  const shown = text || address || anchor
  if (!shown) return undefined
  const run = new CTextRun(paragraph)
  addText(run, shown)
  addAtCursor(paragraph, run)
  return [
    { run, position: 0 },
    { run, position: run.elements.length },
  ]
}

function selectedRange(paragraph: CParagraph): TextRange | undefined {
  const ends = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')] as const
  const [start, end] = (ends[0].compare(ends[1]) <= 0 ? ends : ends.toReversed()).map(at => placeAt(paragraph, at))
  removeSelection(paragraph)
  // The end mark stays outside.
  return start && end && [start, { run: end.run, position: Math.min(end.position, end.run.lastPosition) }]
}

/** Slides and shapes have no style for links. */
function looksOfLinks(paragraph: CParagraph): RunPropsRequest {
  const style = paragraph.isInDocument ? surroundingsOf(paragraph).styles.props.Hyperlink : undefined
  return style ? { RStyle: style } : { Underline: true, Unifill: themeColorFill(WordThemeColor.hyperlink) }
}

function encloseRange(link: CHyperlinkContainer, start: TextPlace, end: TextPlace): CHyperlinkContainer | undefined {
  const parent = commonParent(start.run, end.run)
  if (!parent) return undefined
  // The end goes first: it does not move the start.
  const endIndex = partUpTo(end, parent, 'end')
  const { length } = parent.content
  const startIndex = partUpTo(start, parent, 'start')
  const added = parent.content.length - length
  addToContent(link, 0, takeItems(parent, startIndex, endIndex + added - startIndex))
  dissolveLinks(link)
  insertItems(parent, startIndex, [link])
  return link
}

/** The innermost one that holds both and is no hyperlink. */
function commonParent(start: CTextRun, end: CTextRun): ItemParent | undefined {
  const parents = parentsOf(start)
  return parentsOf(end).find(parent => parents.includes(parent) && !isLink(parent))
}

function isLink(object: object): boolean {
  return isParagraphItem(object) && object.itemKind === 'hyperlink'
}

/** Parts everything at the place up to `parent`, and answers the index there of what stands behind. What can't be parted goes whole. */
function partUpTo(place: TextPlace, parent: ItemParent, edge: 'start' | 'end'): number {
  let index = partRun(place)
  let next = place.run.parent
  while (next && next !== parent && isParagraphItem(next)) {
    const { parent: outer, content }: ParagraphItem & ItemParent = next
    if (!outer) break
    const own = outer.content.indexOf(next)
    // Where nothing would be left on one side, nothing is parted.
    if (content.slice(0, index).every(item => item.isEmpty())) index = own
    else if (content.slice(index).every(item => item.isEmpty())) index = own + 1
    else if (isLink(next)) {
      const right = new CHyperlinkContainer(next instanceof CHyperlinkContainer ? next : {})
      addToContent(right, 0, takeItems(next, index, content.length - index))
      insertItems(outer, own + 1, [right])
      index = own + 1
    } else index = edge === 'start' ? own : own + 1
    next = outer
  }
  return index
}

/** A hyperlink holds no others. */
function dissolveLinks({ content }: ItemParent): void {
  for (const item of content.slice()) {
    if (isTextRun(item) || !isItemParent(item)) continue
    dissolveLinks(item)
    if (item.itemKind === 'hyperlink') replaceItem(item, item.releaseContent?.() ?? [])
  }
}
