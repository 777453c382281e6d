/** Copies what pasted text uses into the target document: styles, lists, comments and notes. */
import { runWithoutHistory } from '../base/history/run-without-history'
import { fieldsFor } from '../base/records/records'
import { CSelectedFragment } from '../../word/blocks/selected-fragment'
import { getCurrentParagraph } from '../../word/blocks/container-cursor'
import { paragraphsOf } from '../../word/blocks/container-selection'
import { copyElements } from '../../word/blocks/element-controls'
import type { Document } from '../../word/document/document'
import { findListAround } from '../../word/document/list-around'
import { currentText } from '../../word/document/position-types'
import type { BlockElement } from '../../word/text/block-element'
import { DocComment } from '../../word/text/marks/doc-comment'
import { mirrored } from '../../word/text/paragraph/compile-formatting'
import { compiledProps, compiledRunProps, surroundingsOf } from '../../word/text/paragraph/compiled-props'
import { fillColor } from '../../word/text/drawing/text-colors'
import { hasLetters } from '../../word/text/paragraph/neighbour-props'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { endRunOf, runsOf } from '../../word/text/paragraph/paragraph-content'
import { TextSurroundings } from '../../word/text/paragraph/text-surroundings'
import { CParagraphIndent } from '../../word/text/props/indent-spacing'
import { Jc } from '../../word/text/props/paragraph-props'
import { CRunProps } from '../../word/text/props/run-props'
import type { CopyOptions } from '../../word/text/run/run-copy'
import type { TextFormatting } from '../../word/text/styles/compile-style-props'
import type { PastedText } from '../binary/word/paste-reader'
import { solidFillFromRgb } from '../drawing/format/fills'
import { tieCopies } from '../drawing/objects/shape/connector-ties'
import { takePrompts } from './taken-prompts'
import { nameLists, TakenLists, takeNotes, takeStyles, withOtherTexts } from './taken-resources'

/**
 * Copies pasted elements so that they refer only to styles, lists, notes and comments of `target`. The copies aren't
 * part of the document yet. Must be called inside an action, because styles, lists and comments are added to `target`
 * immediately.
 */
export function takeOver(
  { content, isLastMarkCopied, document, hasOwnLook = false, hasChanges = false }: PastedText,
  target: Document,
): CSelectedFragment {
  const all = withOtherTexts(content)
  // A pasted list continues a matching list around the cursor, so that clauses can be moved.
  const lists = new TakenLists(document, target, (_, definition) => {
    const cursor = getCurrentParagraph(currentText(target))
    return cursor && findListAround(target, cursor, definition)?.id
  })
  const styleIds = takeStyles(document, target, all, lists)
  if (!hasOwnLook) keepLooks(all, target, styleIds)

  const drawings: NonNullable<CopyOptions['drawings']> = new Map()
  const options: CopyOptions = {
    styleIds,
    withReviewInfo: hasChanges,
    withComments: true,
    withBookmarks: true,
    drawings,
  }
  const fragment = new CSelectedFragment()
  // Copies outside of the document are no change to it, so they aren't recorded in the history.
  runWithoutHistory(() => {
    const copies = copyElements(content, options)
    copies.forEach((copy, i) => fragment.add(copy, isLastMarkCopied || i < copies.length - 1))
    takeNotes(fragment.getParagraphs(), target, options)
    tieCopies(drawings)
    takePrompts(document, target, copies)
  })
  nameLists(paragraphsOf({ content: withOtherTexts(fragment.elements.map(({ element }) => element)) }), lists)
  fragment.linkElements()
  takeComments(fragment, document, target)
  return fragment
}

/**
 * Adds direct formatting to the pasted text where the styles of `target` would change its appearance. The pasted
 * elements themselves are changed, because nothing else uses them.
 */
function keepLooks(content: readonly BlockElement[], target: Document, styleIds: ReadonlyMap<string, string>): void {
  const { styles, theme, numbering } = target
  const around = new Map<TextSurroundings, TextSurroundings>()
  for (const paragraph of paragraphsOf({ content })) {
    const before = surroundingsOf(paragraph)
    let after = around.get(before)
    if (!after) {
      const tableStyle = before.tableStyle && overDefaults(before.tableStyle, before.styles.props, styles.props)
      after = new TextSurroundings({ styles, theme, numbering, ...(tableStyle && { tableStyle }) })
      around.set(before, after)
    }
    keepParagraphLook(paragraph, after, styleIds)
  }
}

/**
 * Replaces the document defaults in the formatting of a table style: `own` are those of its document, `other` those of
 * the target.
 */
function overDefaults({ TextPr, ParaPr }: TextFormatting, own: TextFormatting, other: TextFormatting): TextFormatting {
  return {
    TextPr: other.TextPr.copy().merge(runDifference(TextPr, own.TextPr)).share(),
    ParaPr: other.ParaPr.copy().merge(ParaPr.difference(own.ParaPr)).share(),
  }
}

function keepParagraphLook(
  paragraph: CParagraph,
  after: TextSurroundings,
  styleIds: ReadonlyMap<string, string>,
): void {
  const { PStyle: style } = paragraph.pr
  const before = surroundingsOf(paragraph)
  const { ParaPr: wanted } = compiledProps(paragraph)
  const looks = Array.from(runsOf(paragraph), compiledRunProps)
  const there = paragraph.pr.copy()
  there.PStyle = style === undefined ? undefined : styleIds.get(style)
  there.NumPr = undefined
  const pasted = there.share()
  const difference = wanted.difference(after.paragraph(pasted).ParaPr)
  difference.PStyle = difference.NumPr = undefined
  // The alignment is stored relative to the direction.
  if (difference.Bidi !== undefined || difference.Jc !== undefined)
    difference.Jc = wanted.Bidi ? mirrored(wanted.Jc ?? Jc.Left) : wanted.Jc
  // Indents and tabs of list items come from the levels of the list.
  if (paragraph.pr.NumPr) Object.assign(difference, { Ind: new CParagraphIndent(), Tabs: undefined })
  if (difference.hasAny()) paragraph.pr = difference.merge(paragraph.pr).share()
  let i = 0
  for (const run of runsOf(paragraph)) {
    const look = looks[i++]!
    // A run with only pictures has no look. Text that is typed beside them takes that of the text around it.
    if (run.holdsDrawings && !hasLetters(run)) continue
    const own = run.pr.copyWithStyleIds(styleIds).share()
    run.pr = keptRunProps(run.pr, { look, now: after.text(pasted, own), before, after })
  }
  const end = endRunOf(paragraph)
  if (end) paragraph.markPr = end.pr
}

interface TextInTarget {
  /** Complete formatting of the text where it was copied. */
  readonly look: Readonly<CRunProps>
  /** Complete formatting that the text would have in the target. */
  readonly now: Readonly<CRunProps>
  readonly before: TextSurroundings
  readonly after: TextSurroundings
}

/** Returns the formatting with which pasted text keeps its appearance, also its fonts and its colour from the theme. */
function keptRunProps(own: Readonly<CRunProps>, { look, now, before, after }: TextInTarget): Readonly<CRunProps> {
  const fill = look.Unifill
  const [color, other] = fill ? [before, after].map(({ colorContext }) => fillColor(fill, colorContext)) : []
  const hasOtherColor = color !== undefined && other !== undefined && !color.isEqual(other)
  if (now === look && !hasOtherColor) return own
  const difference = runDifference(look, now)
  const props = difference.copy().merge(own)
  // The fonts in `look` include the text's own ones.
  if (difference.RFonts.hasAny()) props.RFonts = difference.RFonts
  if (hasOtherColor) props.Unifill = solidFillFromRgb(color.R, color.G, color.B)
  return props.share()
}

const runFields = fieldsFor(CRunProps, 'the difference of two texts').filter(({ name }) => name !== 'RStyle')

function runDifference(look: Readonly<CRunProps>, other: Readonly<CRunProps>): CRunProps {
  const changed = new CRunProps()
  for (const { kind, get, set } of runFields) {
    const [value, before] = [get(look), get(other)]
    const isSame = typeof value === 'object' && typeof before === 'object' && kind.isSame(value, before)
    if (value !== before && !isSame) set(changed, value)
  }
  return changed
}

/**
 * Copies the comments about the pasted text to the target document, and updates the ids in their marks. A comment is
 * left out if only a part of its text is pasted.
 */
function takeComments(fragment: CSelectedFragment, source: Document, target: Document): void {
  const [starts, ends] = [true, false].map(
    isStart => new Set(fragment.comments.flatMap(mark => (mark.isStart === isStart ? mark.commentId : []))),
  )
  const ids = new Map<string, string>()
  for (const mark of fragment.comments) {
    const { commentId } = mark
    const comment = source.comments.getComment(commentId)
    if (!ids.has(commentId) && comment && starts?.has(commentId) && ends?.has(commentId)) {
      const copy = new DocComment(comment.data)
      target.comments.add(copy)
      ids.set(commentId, copy.id)
    }
    mark.commentId = ids.get(commentId) ?? ''
  }
}
