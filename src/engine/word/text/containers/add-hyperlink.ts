import type { ItemParent, ParagraphItem } from '../item-contract'
import { surroundingsOf } from '../paragraph/compiled-props'
import { correctContent, setContentPos } from '../paragraph/content-correction'
import { findItem, isParagraphItem, isTextRun } from '../cursor/content-pos'
import { CParagraph } from '../paragraph/paragraph'
import { isItemParent } from '../paragraph/paragraph-content'
import { getContentPos, isSelectionEmpty, removeSelection } from '../cursor/paragraph-selection'
import { placeAt, type TextPlace } from '../cursor/text-walk'
import { addAtCursor, rulesAround } from '../typing/typing'
import { themeColorFill, WordThemeColor } from '../props/theme-color-fill'
import type { RunPropsRequest } from '../props/run-props'
import { addText } from '../run/run-content'
import { CTextRun } from '../run/text-run'
import { addToContent } from './container-items'
import { CHyperlinkContainer, type HyperlinkTarget } from './hyperlink-container'
import { insertItems, parentsOf, partRun, replaceItem, detachItems } from './item-rows'

export interface NewHyperlink extends HyperlinkTarget {
  /** Text that replaces the selection. If missing, the selected text becomes the hyperlink. */
  readonly text?: string | undefined
}

/**
 * Turns the selection in the paragraph into one hyperlink, including any hyperlinks inside it. Without a selection, or
 * if a placeholder is selected, adds new text as the hyperlink. Returns undefined if there is no text for it, or if it
 * can't be added at this place.
 */
export function addHyperlink(paragraph: CParagraph, newLink: NewHyperlink): CHyperlinkContainer | undefined {
  const hasSelection =
    !isSelectionEmpty(paragraph, { ignoresEndMark: true }) && !rulesAround(paragraph)?.isPlaceholder()
  const isNewText = newLink.text !== undefined || !hasSelection
  const range = isNewText ? insertText(paragraph, newLink) : selectedRange(paragraph)
  const link = range && encloseRange(new CHyperlinkContainer(newLink), ...range)
  if (!link) return undefined
  link.applyRunProps(looksOfLinks(paragraph), true)
  const behind = findItem(link)
  behind?.update(behind.get(behind.depth) + 1, behind.depth)
  if (behind) setContentPos(paragraph, behind, { isExact: true })
  correctContent(paragraph)
  return link
}

/** Turns adjacent items into one hyperlink, unless they are no longer side by side in a paragraph. */
export function linkItems(items: readonly ParagraphItem[], target: HyperlinkTarget): void {
  const [first] = items
  const paragraph = first?.parent
  if (!(paragraph instanceof CParagraph)) return
  const index = paragraph.content.indexOf(first!)
  if (items.some((item, offset) => paragraph.content[index + offset] !== item)) return
  const link = new CHyperlinkContainer(target)
  addToContent(link, 0, detachItems(paragraph, index, items.length))
  insertItems(paragraph, index, [link])
  link.applyRunProps(looksOfLinks(paragraph), true)
  correctContent(paragraph)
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
  // The end mark stays outside the hyperlink.
  return start && end && [start, { run: end.run, position: Math.min(end.position, end.run.lastPosition) }]
}

/**
 * Returns the formatting of hyperlinks. The text loses its own colour and line, which would hide those of the style.
 * Slides and shapes have no style for it.
 */
function looksOfLinks(paragraph: CParagraph): RunPropsRequest {
  const style = paragraph.isInDocument ? surroundingsOf(paragraph).styles.props.Hyperlink : undefined
  return style
    ? { RStyle: style, Underline: null, Color: null }
    : { Underline: true, Unifill: themeColorFill(WordThemeColor.hyperlink) }
}

function encloseRange(link: CHyperlinkContainer, start: TextPlace, end: TextPlace): CHyperlinkContainer | undefined {
  const parent = commonParent(start.run, end.run)
  if (!parent || parent.typingRules?.acceptsItems === false) return undefined
  // The end is split first, because that doesn't move the start.
  const endIndex = partUpTo(end, parent, 'end')
  const { length } = parent.content
  const startIndex = partUpTo(start, parent, 'start')
  const added = parent.content.length - length
  addToContent(link, 0, detachItems(parent, startIndex, endIndex + added - startIndex))
  dissolveLinks(link)
  insertItems(parent, startIndex, [link])
  return link
}

/** Returns the innermost parent of both runs that isn't a hyperlink. */
function commonParent(start: CTextRun, end: CTextRun): ItemParent | undefined {
  const parents = parentsOf(start)
  return parentsOf(end).find(parent => parents.includes(parent) && !isLink(parent))
}

function isLink(object: object): boolean {
  return isParagraphItem(object) && object.itemKind === 'hyperlink'
}

/**
 * Splits the run and the hyperlinks around `place`, up to `parent`, and returns the index in `parent` of what follows.
 * Other containers stay whole, inside the enclosed range.
 */
function partUpTo(place: TextPlace, parent: ItemParent, edge: 'start' | 'end'): number {
  let index = partRun(place)
  let next = place.run.parent
  while (next && next !== parent && isParagraphItem(next)) {
    const { parent: outer, content }: ParagraphItem & ItemParent = next
    if (!outer) break
    const nextIndex = outer.content.indexOf(next)
    // Nothing is split if one side would be empty.
    if (content.slice(0, index).every(item => item.isEmpty())) index = nextIndex
    else if (content.slice(index).every(item => item.isEmpty())) index = nextIndex + 1
    else if (isLink(next)) {
      const right = new CHyperlinkContainer(next instanceof CHyperlinkContainer ? next : {})
      addToContent(right, 0, detachItems(next, index, content.length - index))
      insertItems(outer, nextIndex + 1, [right])
      index = nextIndex + 1
    } else index = edge === 'start' ? nextIndex : nextIndex + 1
    next = outer
  }
  return index
}

/** Replaces the hyperlinks in an item by their content, because a hyperlink can't contain others. */
function dissolveLinks({ content }: ItemParent): void {
  for (const item of content.slice()) {
    if (isTextRun(item) || !isItemParent(item)) continue
    dissolveLinks(item)
    if (item.itemKind === 'hyperlink') replaceItem(item, item.releaseContent?.() ?? [])
  }
}
