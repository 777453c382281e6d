/*
 * Lets scripts add captions, and references to numbered paragraphs, headings, notes, bookmarks and
 * captions. Script arguments can have any type, so each function first looks up names in its table
 * and checks that the target fits. If something is wrong, it returns false before anything is
 * edited. Only then does it insert the field within `change`, for references to paragraphs and
 * notes through `atEnd`, which puts the cursor at the end of the paragraph.
 */
import { logScript } from '../../common/scripting/script-log'
import type { Document } from '../document/document'
import { addCaption } from '../document/fields/captions'
import { insertCrossReference } from '../document/fields/cross-references'
import { insertComplexField } from '../document/fields/insert-field'
import { hasCaption, hasListNumber, insertParagraphReference } from '../document/fields/paragraph-references'
import type { CNoteContent } from '../sections/notes/note-content'
import type { BlockElement } from '../text/block-element'
import { buildRefInstruction, RefKind } from '../text/fields/ref-instruction'
import { hasTextAfterSeqField } from '../text/paragraph/caption-fields'
import { compiledProps } from '../text/paragraph/compiled-props'
import { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { ApiObject, choiceOf, filledTextOr, asNumber, textOr } from './api-object'
import { withCursor } from './held-cursor'
import { change } from './script-change'
import { documentOf } from './text-places'

type Kinds = Readonly<Record<string, RefKind>>

const placeKinds: Kinds = { pageNum: RefKind.PageNumber, aboveBelow: RefKind.AboveBelow }
const ofNumbers: Kinds = {
  ...placeKinds,
  text: RefKind.Text,
  paraNum: RefKind.ParagraphNumber,
  noCtxParaNum: RefKind.OwnParagraphNumber,
  fullCtxParaNum: RefKind.FullParagraphNumber,
}
/**
 * Headings share their kinds with numbered paragraphs but have names of their own: `paraNum` is
 * refused here, and `headingNum` is refused for numbered paragraphs.
 */
const ofHeadings: Kinds = {
  ...placeKinds,
  text: RefKind.Text,
  headingNum: RefKind.ParagraphNumber,
  noCtxHeadingNum: RefKind.OwnParagraphNumber,
  fullCtxHeadingNum: RefKind.FullParagraphNumber,
}
const ofFootnotes: Kinds = {
  ...placeKinds,
  footnoteNum: RefKind.NoteNumber,
  formFootnoteNum: RefKind.FormattedNoteNumber,
}
const ofEndnotes: Kinds = { ...placeKinds, endnoteNum: RefKind.NoteNumber, formEndnoteNum: RefKind.FormattedNoteNumber }
const ofCaptions: Kinds = {
  ...placeKinds,
  entireCaption: RefKind.Text,
  labelNumber: RefKind.CaptionLabel,
  captionText: RefKind.CaptionText,
}

/** Arguments of a script for a reference. */
interface ReferenceOptions {
  /**
   * Name that is looked up in the table for the type of target. A name from another table is
   * refused.
   */
  readonly kind: unknown
  /**
   * Script object of a paragraph, or the name itself for a bookmark.
   */
  readonly target: unknown
  /**
   * Only the value false switches the link off. A missing argument gives a link.
   */
  readonly isLink: unknown
  /**
   * Only the value true counts, and kinds for which "above" or "below" makes no sense ignore it.
   */
  readonly withPlace: unknown
  /**
   * Used for full paragraph numbers only. A value that isn't a text counts as none.
   */
  readonly separator?: unknown
}

const paragraphOf = (value: unknown): CParagraph | undefined =>
  value instanceof ApiObject && value.element instanceof CParagraph ? value.element : undefined

/**
 * Runs a step with the cursor at the end of a paragraph's text, to add a field there. The user's cursor doesn't move.
 */
function atEnd(document: Document, paragraph: CParagraph, step: () => void): boolean {
  const run = endRunOf(paragraph)
  // Checked before `change`, so that a paragraph without a suitable run isn't reported as changed.
  if (!run) return false
  return change([paragraph], false, () => {
    withCursor(document, { run, position: run.lastPosition }, step)
    return true
  })
}

function refer(
  paragraph: CParagraph,
  options: ReferenceOptions,
  kinds: Kinds,
  isTarget: (target: CParagraph) => boolean,
): boolean {
  const [kind, target, document] = [choiceOf(kinds, options.kind), paragraphOf(options.target), documentOf(paragraph)]
  // A target from another document is refused, since the field could not find it there. A
  // paragraph that is in no document fails as well.
  if (kind === undefined || !target || !document || documentOf(target) !== document || !isTarget(target)) return false
  const withAboveBelow = options.withPlace === true && kind !== RefKind.Text && kind !== RefKind.AboveBelow
  const separator = kind === RefKind.FullParagraphNumber ? textOr(options.separator, '') : ''
  const reference = { kind, isHyperlink: options.isLink !== false, withAboveBelow, separator }
  return atEnd(document, paragraph, () => insertParagraphReference(document, target, reference))
}

export function referToNumbered(paragraph: CParagraph, options: ReferenceOptions): boolean {
  return refer(paragraph, options, ofNumbers, hasListNumber)
}

export function referToHeading(paragraph: CParagraph, options: ReferenceOptions): boolean {
  // Level 0 is a heading too, so the level is compared with undefined instead of being tested as a
  // condition.
  return refer(paragraph, options, ofHeadings, target => outlineLevelOf(target) !== undefined)
}

/** Returns the outline level of a heading from 0 to 8, or undefined for other text. */
export function outlineLevelOf(paragraph: CParagraph): number | undefined {
  return compiledProps(paragraph).ParaPr.outlineLevel
}

export function referToNote(paragraph: CParagraph, type: 'footnote' | 'endnote', options: ReferenceOptions): boolean {
  const kind = choiceOf(type === 'footnote' ? ofFootnotes : ofEndnotes, options.kind)
  const [document, target] = [documentOf(paragraph), paragraphOf(options.target)]
  const notes = document?.[type === 'footnote' ? 'footnotes' : 'endnotes'].notes ?? []
  // The target is a paragraph inside the note. Searching only this document's notes also refuses
  // notes of other documents, and without a target no note matches.
  const note = notes.find((candidate: CNoteContent) => target && candidate === outermost(target))
  if (kind === undefined || !document || !note) return false
  // Unlike in `refer`, text needs no exception, because the tables for notes don't offer it.
  const withAboveBelow = options.withPlace === true && kind !== RefKind.AboveBelow
  const reference = { kind, isHyperlink: options.isLink !== false, withAboveBelow }
  return atEnd(document, paragraph, () => insertCrossReference(document, note, reference))
}

/**
 * Returns the text that contains a paragraph once all table cells around it are left. For a
 * paragraph in a table within a cell of another table, the loop runs twice.
 */
function outermost({ parent }: CParagraph): object | undefined {
  let text = containerOf(parent)
  while (text?.owner?.containerKind === 'cell') text = text.outerContainer
  return text
}

/**
 * Adds a reference to a bookmark, whose name is the target. Bookmarks that weren't created by users are refused: their
 * names begin with "_".
 */
export function referToBookmark(paragraph: CParagraph, options: ReferenceOptions): boolean {
  const { target: name, isLink, withPlace } = options
  const [kind, document] = [choiceOf(ofNumbers, options.kind), documentOf(paragraph)]
  if (kind === undefined || !document || typeof name !== 'string' || name === '' || name.startsWith('_')) return false
  // The field gets the name as the bookmark holds it, not as the script wrote it.
  const known = document.bookmarks.find(name)?.start.name
  const withAboveBelow = withPlace === true && kind !== RefKind.Text && kind !== RefKind.AboveBelow
  const separator = kind === RefKind.FullParagraphNumber ? textOr(options.separator, '') : ''
  const instruction = buildRefInstruction(known, kind, isLink !== false, withAboveBelow, separator)
  if (!instruction) return false
  return change([paragraph], false, () => {
    // The field is placed by paragraph, so this needs no cursor and doesn't go through `atEnd`.
    insertComplexField(paragraph, instruction, { wantsResult: true })
    return true
  })
}

export function referToCaption(paragraph: CParagraph, label: unknown, options: ReferenceOptions): boolean {
  const [kind, target, document] = [
    choiceOf(ofCaptions, options.kind),
    paragraphOf(options.target),
    documentOf(paragraph),
  ]
  if (typeof label !== 'string' || label === '' || kind === undefined || !target || !document) return false
  if (documentOf(target) !== document || !hasCaption(target, label)) return false
  // A reference to the caption's text would show nothing if no text follows the number, so it is
  // refused with a message.
  if (kind === RefKind.CaptionText && !hasTextAfterSeqField(target, label)) {
    logScript('The request reference is empty.')
    return false
  }
  // Only page numbers can be combined with "above" or "below" here. With `labelNumber`, for
  // example, the request is ignored and the reference is still added.
  const withAboveBelow = options.withPlace === true && kind === RefKind.PageNumber
  const reference = { kind, isHyperlink: options.isLink !== false, withAboveBelow }
  return atEnd(document, paragraph, () => insertParagraphReference(document, target, reference, label))
}

/**
 * The names are case-sensitive, so `ALPHABETIC` and `alphabetic` are different choices. Unknown
 * names lead to `ARABIC`.
 */
const formats = { ALPHABETIC: 'ALPHABETIC', alphabetic: 'alphabetic', Roman: 'ROMAN', roman: 'roman' }
const separators = { hyphen: '-', period: '.', colon: ':', longDash: '\u2014', dash: '-' }

/** Arguments of `AddCaption`, in their order. */
export type CaptionArguments = readonly unknown[]

/** Adds a caption to elements that follow each other in the main text. */
export function captionOf(elements: readonly BlockElement[], captionArguments: CaptionArguments): boolean {
  const [text, label, excludesLabel, format, isBefore, heading, separator] = captionArguments
  const [first] = elements
  const document = first && documentOf(first)
  // An empty list has no first element and ends here. Only the first element is checked, as the
  // others are expected to follow it.
  if (!document || !isInBody(first, document)) return false
  const level = asNumber(heading)
  // Scripts count heading levels from 0 and the caption from 1, so 0 becomes 1 and 8 becomes 9. A
  // value such as 9 or 1.5 doesn't fail, but gives a caption without a chapter number.
  const hasChapter = level !== undefined && Number.isInteger(level) && level >= 0 && level <= 8
  return change(elements, false, () => {
    addCaption(document, elements, {
      label: filledTextOr(label, 'Table'),
      isLabelShown: excludesLabel !== true,
      format: choiceOf(formats, format) ?? 'ARABIC',
      text: filledTextOr(text, ''),
      isBefore: isBefore === true,
      chapter: hasChapter ? { level: level + 1, separator: choiceOf(separators, separator) ?? '-' } : undefined,
    })
    return true
  })
}

/**
 * Table cells are left one by one, so an element in a table of the main text counts as part of it.
 * If the way out ends in another text, such as a note, the result is false.
 */
function isInBody({ parent }: BlockElement, document: Document): boolean {
  let text = containerOf(parent)
  while (text && text !== document && text.owner?.containerKind === 'cell') text = text.outerContainer
  return text === document
}
