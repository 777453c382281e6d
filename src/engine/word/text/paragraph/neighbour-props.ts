import { isParagraphItem, isTextRun } from '../cursor/content-pos'
import { neighbourRun, type TextPlace } from '../cursor/text-walk'
import type { Direction, ItemParent, ParagraphItem } from '../item-contract'
import type { CRunProps } from '../props/run-props'
import { CNoteElement } from '../run/note-references'
import { rulesOf, type CRunElement } from '../run/run-element'
import type { CTextRun } from '../run/text-run'
import type { CStyleCollection } from '../styles/style-collection'
import { surroundingsOf } from './compiled-props'
import { isItemParent, runsOf } from './paragraph-content'

// New text looks like the text beside it, but never like a link or the number of a note beside it.

/**
 * Returns the formatting for new text in front of item `index` of a paragraph or container. It comes from the nearest
 * letter before this place or, if there is none, after it. Undefined if the paragraph has no letters.
 */
export function propsForTextAt(parent: ItemParent, index: number): Readonly<CRunProps> | undefined {
  for (const direction of [-1, 1] as const) {
    for (const run of runsBeside(parent, index, direction)) if (hasLetters(run)) return continuedProps(run, parent)
  }
  return undefined
}

/** Returns the formatting with which the text of a run continues in `parent`. */
export function continuedProps(run: CTextRun, parent: ItemParent | undefined = run.parent): Readonly<CRunProps> {
  const { pr } = run
  const isLeavingLink = isInLink(run) && !(parent && isInLink(parent))
  if (!isLeavingLink && !pr.PrChange) return withoutUnread(pr)
  const props = pr.copy()
  props.PrChange = props.unread = undefined
  if (isLeavingLink) removeLinkLook(props, surroundingsOf(run.paragraph).styles)
  return props.share()
}

/** Removes unread records. They can contain a link that isn't supported here, and new text isn't part of it. */
function withoutUnread(props: Readonly<CRunProps>): Readonly<CRunProps> {
  return props.unread ? Object.assign(props.copy(), { unread: undefined }).share() : props
}

/** Removes what makes text look like a link: its style or, without one, its colour and line. */
function removeLinkLook(props: CRunProps, styles: CStyleCollection): void {
  const style = styles.props.Hyperlink ?? styles.findIdByName('Hyperlink')
  if (props.RStyle === undefined || props.RStyle !== style) props.Underline = props.Color = props.Unifill = undefined
  props.RStyle = undefined
}

/** Whether the object is a link or inside one. */
export function isInLink(object: ParagraphItem | ItemParent): boolean {
  let next: ParagraphItem | ItemParent | undefined = object
  while (next && isParagraphItem(next) && next.itemKind !== 'hyperlink') next = next.parent
  return next !== undefined && isParagraphItem(next)
}

/** Yields the runs before or after item `index` of a paragraph or container, nearest first. */
function* runsBeside(parent: ItemParent, index: number, direction: Direction): Generator<CTextRun> {
  const { content } = parent
  for (let i = direction > 0 ? index : index - 1; content[i]; i += direction) {
    const item = content[i]!
    if (isTextRun(item)) yield item
    else if (isItemParent(item)) yield* direction > 0 ? runsOf(item) : [...runsOf(item)].reverse()
  }
  if (!isParagraphItem(parent)) return
  for (let run = neighbourRun(parent, direction); run; run = neighbourRun(run, direction)) yield run
}

/** Whether the run has ordinary text, not an equation, a placeholder or the number of a note. */
export function hasLetters({ elements, math, holdsNotes, parent }: CTextRun): boolean {
  if (
    math ||
    parent?.typingRules?.isPlaceholder() ||
    (holdsNotes && elements.some(element => element instanceof CNoteElement))
  )
    return false
  return elements.some(isLetter)
}

export function isLetter(element: CRunElement): boolean {
  return ['character', 'space', 'tab'].includes(rulesOf(element).text)
}

/** Gives a new item the formatting of the text around it. A note's number keeps its style and its raised position. */
export function applyPropsAround(added: ParagraphItem, around: Readonly<CRunProps>): void {
  const request = around.copy()
  if (isTextRun(added) && added.elements.some(element => element instanceof CNoteElement)) {
    request.RStyle = request.VertAlign = undefined
  }
  added.applyRunProps(request, true)
}

/**
 * Returns the formatting for text that is typed at a place. It is that of the run there, unless the run only has, or
 * had, content that says nothing about the look of text, such as a note's number or a picture without formatting.
 */
export function propsForTyping(place: TextPlace): Readonly<CRunProps> {
  const { run, position } = place
  const { parent, paragraph } = run
  // As with other links, only text that is typed inside a link becomes a part of it.
  const isInside = position > 0 && position < run.lastPosition
  const pr = isInside ? run.pr : withoutUnread(run.pr)
  const isForOthers = run.elements.length > 0 || run.holdsDrawings || run.holdsNotes || run.holdsFields
  const isPlain = isForOthers && pr.isEmpty() && !hasLetters(run)
  if (!parent || run.math || !(isPlain || isBesideNote(place))) return pr
  return propsForTextAt(parent, parent.content.indexOf(run)) ?? paragraph?.markPr ?? pr
}

/** Whether the number of a note, or the custom mark that belongs to it, is beside the place and in the same run. */
function isBesideNote({ run, position }: TextPlace): boolean {
  if (!run.holdsNotes) return false
  if (run.elements[position] instanceof CNoteElement) return true
  const index = run.elements.slice(0, position).findLastIndex(element => element instanceof CNoteElement)
  const note = run.elements[index]
  if (!(note instanceof CNoteElement)) return false
  return position - index - 1 <= Array.from(note.customMark ?? '').length
}
