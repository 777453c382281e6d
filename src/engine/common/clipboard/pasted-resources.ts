/** Pasted text brings along what it uses: styles, lists, comments and notes of the document that it comes from. */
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
import { compiledProps, compiledRunProps, surroundingsOf } from '../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { endRunOf, runsOf } from '../../word/text/paragraph/paragraph-content'
import { TextSurroundings } from '../../word/text/paragraph/text-surroundings'
import { CParagraphIndent } from '../../word/text/props/indent-spacing'
import { CRunProps } from '../../word/text/props/run-props'
import type { CopyOptions } from '../../word/text/run/run-copy'
import type { TextFormatting } from '../../word/text/styles/compile-style-props'
import type { PastedText } from '../binary/word/paste-reader'
import { tieCopies } from '../drawing/objects/connector-ties'
import { takePrompts } from './taken-prompts'
import { nameLists, TakenLists, takeNotes, takeStyles, withOtherTexts } from './taken-resources'

/**
 * Copies of the pasted elements, which stand nowhere yet and refer to things of the target only. To be called inside an action,
 * since styles, lists and comments come into the document at once.
 */
export function takeOver(
  { content, isLastMarkCopied, document, hasOwnLook = false }: PastedText,
  target: Document,
): CSelectedFragment {
  const all = withOtherTexts(content)
  // One that looks like a list where the text comes goes on in that one, so that clauses can be moved.
  const lists = new TakenLists(document, target, (_, definition) => {
    const cursor = getCurrentParagraph(currentText(target))
    return cursor && findListAround(target, cursor, definition)?.id
  })
  const styleIds = takeStyles(document, target, all, lists)
  if (!hasOwnLook) keepLooks(all, target, styleIds)

  const drawings: NonNullable<CopyOptions['drawings']> = new Map()
  const options: CopyOptions = { styleIds, withComments: true, withBookmarks: true, drawings }
  const fragment = new CSelectedFragment()
  // What stands nowhere is no change of the document.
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
 * Where the target's styles look different, the text gets what differs as formatting of its own. Changes the pasted elements, which
 * belong to nobody.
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

/** What a table's style gives has the defaults of its document below it: here, those of another one. */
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
  const { ParaPr: wanted } = compiledProps(paragraph)
  const looks = Array.from(runsOf(paragraph), compiledRunProps)
  const there = paragraph.pr.copy()
  there.PStyle = style === undefined ? undefined : styleIds.get(style)
  there.NumPr = undefined
  const pasted = there.share()
  const difference = wanted.difference(after.paragraph(pasted).ParaPr)
  difference.PStyle = difference.NumPr = undefined
  // The levels of a list say where its items stand.
  if (paragraph.pr.NumPr) Object.assign(difference, { Ind: new CParagraphIndent(), Tabs: undefined })
  if (difference.hasAny()) paragraph.pr = difference.merge(paragraph.pr).share()
  let i = 0
  for (const run of runsOf(paragraph)) {
    const look = looks[i++]!
    const own = run.pr.copyWithStyleIds(styleIds).share()
    const now = after.text(pasted, own)
    if (now !== look) run.pr = runDifference(look, now).merge(run.pr).share()
  }
  const end = endRunOf(paragraph)
  if (end) paragraph.markPr = end.pr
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

/** A comment comes with the text that it is about. */
function takeComments(fragment: CSelectedFragment, source: Document, target: Document): void {
  const ids = new Map<string, string>()
  for (const mark of fragment.comments) {
    const { commentId } = mark
    const comment = source.comments.getComment(commentId)
    if (!ids.has(commentId) && comment) {
      const copy = new DocComment(comment.data)
      target.comments.add(copy)
      ids.set(commentId, copy.id)
    }
    mark.commentId = ids.get(commentId) ?? ''
  }
}
