/*
 * Pairs the blocks of two texts as trees, then writes what differs into the first text as tracked
 * changes. Pairing turns both texts into nodes, matches them and notes which lists and content
 * controls correspond. Marking then inserts and removes blocks and rows without a partner, and
 * afterwards compares the paired paragraphs, tables and rows in detail. The body is paired before
 * the copier, the marker and the formatting comparison are created, because the copied lists
 * consult the map that pairing fills. Notes and drawings inside paired paragraphs go through the
 * same two phases recursively.
 */
import { addUsedStyles, CopiedLists, withOtherTexts } from '../../common/clipboard/copied-resources'
import { TreeDiff, type TreeChange } from '../../common/base/trees/tree-diff'
import type { TreeMatching } from '../../common/base/trees/tree-matcher'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import type { CBlockContainer } from '../blocks/block-container'
import { addElements } from '../blocks/container-content'
import { ControlCopies } from '../blocks/element-controls'
import type { CBlockContentControl } from '../controls/block-control'
import type { Document } from '../document/document'
import { textsInElement, textsOf } from '../document/document-texts'
import { CNoteContent } from '../sections/notes/note-content'
import { rowReviewInfo } from '../tables/row-cell-changes'
import type { BlockElement } from '../text/block-element'
import { isTextRun } from '../text/cursor/content-pos'
import type { CTextMark } from '../text/marks/text-mark'
import { correctContent } from '../text/paragraph/content-correction'
import { endRunOf, runsOf } from '../text/paragraph/paragraph-content'
import type { CParagraph } from '../text/paragraph/paragraph'
import { CReviewInfo, ReviewType } from '../text/props/review-info'
import { isolate } from '../text/revisions/run-revisions'
import { runReviewInfo } from '../text/run/run-changes'
import { CNoteElement } from '../text/run/note-references'
import type { CRunElement } from '../text/run/run-element'
import { readText, type CCompareNode } from './comparison-node'
import { startsText, TakenMarks } from './comments-and-bookmarks'
import type { ComparisonOptions } from './comparison-options'
import { PieceCopier } from './copied-pieces'
import { commonStretches, FormattingComparison, type CommonStretch } from './formatting-differences'
import { pairHeadersAndFooters } from './headers-and-footers'
import { DifferenceMarker, partsBetween } from './mark-differences'
import { pairBlocks } from './pair-blocks'
import { elementAt, pairPieces, type TextDifference } from './pair-pieces'
import { ParagraphBreaks } from './paragraph-breaks'
import { firstAddition, isRemoval } from '../text/revisions/pending-revisions'
import type { RevisionRules } from './revision-rules'
import { TrackedBreaks } from './tracked-breaks'
import { PieceReader, signatureOfControl, type PlacedMark, type TextPieces } from './text-pieces'

/**
 * Adds the differences of a second document to the base, as tracked changes. Accepting all of them gives the text of
 * the second document, and rejecting them that of the base. The caller has to run this inside an action. The second
 * document can't be used afterwards.
 */
export class CDocumentComparator {
  readonly base: Document
  readonly second: Document
  readonly options: ComparisonOptions
  /**
   * The added and removed variants in `createRules` are derived from this object, and
   * `FormattingComparison` gets it unchanged. It has to stay above `rules`, whose initializer
   * already reads it.
   */
  protected readonly info: Readonly<CReviewInfo> = new CReviewInfo().stamp().share()
  protected readonly rules: RevisionRules = this.createRules()
  private readonly reader: PieceReader
  private readonly breaks: ParagraphBreaks
  private readonly trackedBreaks: TrackedBreaks
  /**
   * Content controls of the base, by the corresponding controls of the second document. `notePair`
   * fills the map, and `insertBlocks` uses it to let inserted blocks join an existing control.
   */
  private readonly controls = new Map<CBlockContentControl, CBlockContentControl>()
  /** Ids of lists in the base, by the ids of the corresponding lists in the second document. */
  private readonly knownLists = new Map<string, string>()
  /**
   * This field and the next two are unset until `compare` has paired the body. Pairing must not
   * use them, while marking needs all three.
   */
  private marks!: TakenMarks
  private marker!: DifferenceMarker
  private formatting!: FormattingComparison

  constructor(base: Document, second: Document, options: ComparisonOptions) {
    this.base = base
    this.second = second
    this.options = options
    // Field initializers run before this body, so `rules` is already set. The rules from
    // `createRules` below have no `common`, which makes `ofCopies` false.
    this.reader = new PieceReader(options, { ofCopies: this.rules.common !== undefined })
    this.breaks = new ParagraphBreaks(this.rules, this.reader, options)
    this.trackedBreaks = new TrackedBreaks(this.reader)
  }

  /**
   * Called by a field initializer, before the constructor body. An override can use `info`, but
   * `base`, `second`, `options` and the fields of a subclass aren't set yet.
   */
  protected createRules(): RevisionRules {
    const [added, removed] = [ReviewType.Added, ReviewType.Removed].map(type =>
      Object.assign(this.info.copy(), { Type: type }).share(),
    )
    // Both functions ignore the tracked change they are given, so copied content gets the new one
    // and is never 'dropped'. Without a `common` rule, `commonInfo` keeps what the base has.
    return { added: () => added, removed: () => removed }
  }

  compare(): void {
    runWithoutTrackedRevisions(() => {
      const { base, second } = this
      base.removeSelection()
      // Has to come before the lists and styles are copied: it fills `knownLists`, through which
      // `CopiedLists` finds the list of the base that corresponds to one of the second document.
      const body = this.pairTexts(base, second)
      const lists = new CopiedLists(second, base, id => this.knownLists.get(id))
      const content = withOtherTexts(textsOf(second).flatMap(text => text.content))
      const styleIds = addUsedStyles(second, base, content, lists)
      this.marks = new TakenMarks(base, second, this.options)
      const copier = new PieceCopier(base, { styleIds, lists }, this.rules, this.marks)
      this.marker = new DifferenceMarker(this.rules, copier)
      this.formatting = new FormattingComparison(styleIds, lists, this.info)
      this.markTexts(body)
      if (!this.options.mainTextOnly) {
        for (const texts of pairHeadersAndFooters(base, second)) this.markTexts(this.pairTexts(...texts))
      }
      this.marks.settle()
    })
  }

  /**
   * Finds the corresponding parts of two texts. This changes only paragraph breaks, because the lists of both texts
   * have to be known before anything else is copied.
   */
  private pairTexts(base: CBlockContainer, second: CBlockContainer): PairedTexts {
    const [a, b] = [readText(base, this.reader), readText(second, this.reader)]
    const pairs = { a, b, matching: pairBlocks(a, b, this.breaks, this.trackedBreaks) }
    for (const [{ element }, { element: other }] of partnersIn(pairs)) {
      if (element.kind === 'paragraph' && other.kind === 'paragraph') this.notePair(element.paragraph, other.paragraph)
    }
    return pairs
  }

  private notePair(paragraph: CParagraph, second: CParagraph): void {
    // Paragraphs with an entry in `origins` say nothing about which lists and controls correspond,
    // so they are left out.
    if (this.trackedBreaks.origins.has(paragraph)) return
    const [list, other] = [paragraph.pr.NumPr?.NumId, second.pr.NumPr?.NumId]
    // The first pair decides. If list 7 of the second document is met beside list 3 and later
    // beside list 5, it stays tied to 3.
    if (list !== undefined && other !== undefined && !this.knownLists.has(other)) this.knownLists.set(other, list)
    for (const [level, control] of second.controls.entries()) {
      const baseControl = paragraph.controls[level]
      // Controls correspond only at the same nesting level and with equal signatures. Here too the
      // first match is kept.
      if (
        baseControl &&
        !this.controls.has(control) &&
        signatureOfControl(baseControl) === signatureOfControl(control)
      ) {
        this.controls.set(control, baseControl)
      }
    }
  }

  private markTexts(pairs: PairedTexts): void {
    const { a, b, matching } = pairs
    const changes: TreeChange<CCompareNode>[] = []
    // The changes are collected before the first one is applied, because the diff works on the
    // node trees, which aren't updated when the document changes.
    new TreeDiff(matching, a, b).forEachChange(change => changes.push(change))
    for (const change of changes.toReversed()) this.markBlocks(change)
    for (const [node, partner] of partnersIn(pairs)) {
      const [{ element }, { element: other }] = [node, partner]
      if (element.kind === 'paragraph' && other.kind === 'paragraph') {
        // Equal text numbers suffice only if both paragraphs are plain. Then nothing but the
        // formatting of the runs can differ, and the costly comparison of pieces is skipped if
        // that is the same too.
        const isPlain = node.text === partner.text && node.isPlain && partner.isPlain
        const isSame = isPlain && this.formatting.areRunsSame(element.paragraph, other.paragraph)
        if (!isSame) this.markText(element.paragraph, other.paragraph)
        this.markParagraph(element.paragraph, other.paragraph)
      } else if (element.kind === 'table' && other.kind === 'table') {
        if (this.options.formatting) this.formatting.formatTable(element.table, other.table)
      } else if (element.kind === 'row' && other.kind === 'row') {
        if (this.options.formatting) this.formatting.formatRow(element.row, other.row)
        rowReviewInfo.set(element.row, this.commonInfo(element.row.reviewInfo, other.row.reviewInfo))
      }
    }
  }

  private markBlocks({ anchor, remove, insert }: TreeChange<CCompareNode>): void {
    const { node, index = 0 } = anchor
    // New parts go behind the removed ones. With `index` 2 and one removed child, `before` is
    // child 2, the removed one itself, and `behind` is child 3. With `index` 0 and nothing
    // removed, `before` is undefined and `behind` is child 0.
    const [before, behind] = [node.children[index + remove.length - 1], node.children[index + remove.length]]
    if (node.element.kind === 'table') {
      const { table } = node.element
      const rowIndex = before?.element.kind === 'row' ? before.element.row.index + 1 : 0
      // Every row is inserted at the same index, so going backwards gives the right order:
      // inserting C, B and A at 4 yields A, B, C.
      for (const { element } of insert.toReversed()) {
        if (element.kind === 'row') this.marker.insertRow(table, rowIndex, element.row)
      }
      for (const { element } of remove) if (element.kind === 'row') this.marker.removeRow(element.row)
      return
    }
    // Whole cells are neither inserted nor removed. Rows can only be partners if their `shape` is
    // the same, which covers the column and span of each cell.
    if (node.element.kind !== 'text' && node.element.kind !== 'cell') return
    const { text } = node.element
    // Positions of nodes aren't positions of blocks: a field node covers several blocks, and
    // tables have no node if they are ignored. If `before` is a field over blocks 3 to 5, the
    // insertion starts at 6. A text without nodes gets its blocks at 0.
    const blockIndex = before ? before.blocks.at(-1)!.index + 1 : (behind?.blocks[0]?.index ?? 0)
    const blocks = insert.flatMap(added => added.blocks)
    if (blocks.length > 0) this.insertBlocks(text, blockIndex, blocks)
    this.marker.removeBlocks(remove.flatMap(removed => removed.blocks))
  }

  private insertBlocks(text: CBlockContainer, index: number, blocks: readonly BlockElement[]): void {
    // Controls around the blocks directly before and behind the insertion. Only these can be
    // extended to the new blocks without leaving a gap.
    const beside = [text.content[index - 1], text.content[index]].flatMap(element => element?.controls ?? [])
    const copies = new ControlCopies()
    const copied = this.marker.copyBlocks(blocks)
    for (const [block, copy] of copied) {
      const around = copies.around(block)
      copy.controls = block.controls.map((control, level) => {
        const baseControl = this.controls.get(control)
        // A control without a counterpart beside the insertion is replaced by its copy at the same
        // level, so the nesting depth of the block is kept.
        return baseControl && beside.includes(baseControl) ? baseControl : around[level]!
      })
    }
    addElements(text, index, [...copied.values()], { corrects: false })
  }

  private markText(paragraph: CParagraph, second: CParagraph): void {
    const [pieces, others] = [this.reader.read(paragraph), this.reader.read(second)]
    const { edits, pairs } = pairPieces(pieces, others, this.reader)
    // Checked once for the paragraph, so that `markInside` needn't look at each pair when there
    // are neither notes nor drawings.
    const hasTexts = [...runsOf(paragraph)].some(({ holdsNotes, holdsDrawings }) => holdsNotes || holdsDrawings)
    if (hasTexts) for (const [piece, other] of pairs) this.markInside(pieces, piece, others, other)
    const stretches = commonStretches(pieces, others, pairs)
    // All steps are computed before the first is applied, since `pieces` describes the paragraph
    // as it was read.
    const marks = others.marks.flatMap(placedMark => this.placeMark(placedMark, pieces, others, { edits, pairs }))
    // The steps go from the end to the start, so that earlier positions stay valid. At the same position, longer
    // stretches come first.
    const steps = [...edits, ...stretches, ...marks].toSorted(
      (a, b) => b.from - a.from || b.to - a.to || orderOf(a) - orderOf(b),
    )
    // Steps have no field for their kind and are told apart by their keys: `mark` for a mark,
    // `second` for a common stretch, and neither for an edit.
    for (const step of steps) {
      if ('mark' in step) this.marker.addMark(paragraph, pieces, step.from, step.mark)
      else if ('second' in step) this.markCommon(pieces, step)
      else this.marker.replace(paragraph, pieces, others, step)
    }
    if (steps.length > 0) correctContent(paragraph)
  }

  /** Marks the differences in the formatting of a paragraph and in its mark. */
  private markParagraph(paragraph: CParagraph, second: CParagraph): void {
    const [mark, other] = [endRunOf(paragraph), endRunOf(second)]
    // With an origin, neither the formatting nor the mark is compared. For 'second', the paragraph
    // takes over the formatting of its partner instead.
    const origin = this.trackedBreaks.origins.get(paragraph)
    if (origin === 'second') this.formatting.copyParagraphFormat(paragraph, second)
    if (origin) return
    // A paragraph whose mark is removed continues in the next one, and gets the formatting of that.
    if (this.options.formatting && !isRemoval(mark?.reviewInfo)) this.formatting.formatParagraph(paragraph, second)
    if (mark && other) runReviewInfo.set(mark, this.commonInfo(mark.reviewInfo, other.reviewInfo))
  }

  /**
   * Returns the tracked change for text that both documents have. If only one of two copies marks it as added, the
   * other has accepted that or had the text before. The text then stays as it is in the base.
   */
  private commonInfo(before: Info, second: Info): Info {
    // True if exactly one side has an addition. If both or neither have one, the `common` rule
    // decides, and `before` also stays if that rule returns undefined.
    const isOther = (firstAddition(before) === undefined) !== (firstAddition(second) === undefined)
    return isOther ? before : (this.rules.common?.(before, second) ?? before)
  }

  private markCommon(pieces: TextPieces, { from, to, second }: CommonStretch): void {
    for (const { item, start, end } of partsBetween(pieces, from, to)) {
      if (!isTextRun(item)) continue
      const isFormatted = this.options.formatting && this.formatting.findRunProps(item, second) !== undefined
      const info = this.commonInfo(item.reviewInfo, second.reviewInfo)
      // Compared by identity. Leaving here avoids splitting a run that needs no change.
      if (!isFormatted && info === item.reviewInfo) continue
      const part = isolate(item, start, end)
      if (isFormatted) this.formatting.formatRun(part, second)
      runReviewInfo.set(part, info)
    }
  }

  /** Returns the step that adds a mark. Empty if the mark is copied together with the text around it, or not at all. */
  private placeMark(
    { mark, atom }: PlacedMark,
    pieces: TextPieces,
    others: TextPieces,
    { edits, pairs }: TextDifference,
  ): readonly MarkStep[] {
    // A start belongs to the atom behind it, an end to the atom before it. The next check uses the
    // same condition as `copyStretch`, so a mark copied along with inserted text isn't added a
    // second time.
    const isStart = startsText(mark)
    const beside = isStart ? atom : atom - 1
    if (edits.some(({ secondFrom, secondTo }) => secondFrom <= beside && beside < secondTo)) return []
    const copy = this.marks.copyOf(mark)
    if (!copy) return []
    const pair = pairs.findLast(([, other]) => others.starts[other]! <= beside)
    const edit = edits.findLast(({ secondTo }) => secondTo <= beside)
    const [from, secondFrom] = pair ? [pieces.starts[pair[0]]!, others.starts[pair[1]]!] : [0, 0]
    // The shift comes from whichever is nearer before the mark, the last edit or the start of the
    // last pair. If a pair starts at 0 in both texts and an edit inside it replaces base atoms 2
    // to 3 with second atoms 2 to 5 (ends excluded), the shift is 3 - 5 = -2. A start at atom 6
    // then lands at 4.
    const shift = edit && edit.secondTo > secondFrom ? edit.to - edit.secondTo : from - secondFrom
    const atomIndex = Math.max(0, Math.min(beside + shift, pieces.items.length - 1)) + (isStart ? 0 : 1)
    // An end in front of the first atom has `beside` -1 and must stay at 0, while the line above
    // would give at least 1. The upper limit matters for an empty base, where that line can give 1
    // as well.
    const at = beside < 0 ? 0 : Math.min(atomIndex, pieces.items.length)
    return [{ from: at, to: at, mark: copy, isStart }]
  }

  /** Marks the differences inside drawings and notes that are otherwise the same. */
  private markInside(pieces: TextPieces, piece: number, others: TextPieces, other: number): void {
    const from = pieces.starts[piece]!
    // Only a piece of exactly one atom can be a single note or drawing.
    if (pieces.starts[piece + 1]! - from !== 1) return
    const [element, second] = [elementAt(pieces, from), elementAt(others, others.starts[other]!)]
    if (!element || !second) return
    const [texts, otherTexts] = [this.textsOf(element), this.textsOf(second)]
    // With different numbers of texts, there is no telling which belong together, so the contents
    // stay as they are in the base.
    if (texts.length !== otherTexts.length) return
    for (const [i, text] of texts.entries()) this.markTexts(this.pairTexts(text, otherTexts[i]!))
  }

  private textsOf(element: CRunElement): readonly CBlockContainer[] {
    const { drawings, mainTextOnly } = this.options
    if (element instanceof CNoteElement) {
      // `mainTextOnly` excludes notes here, but not drawings, which have their own option.
      return !mainTextOnly && element.isReference && element.note instanceof CNoteContent ? [element.note] : []
    }
    return drawings && element.getParagraphs ? textsInElement(element) : []
  }
}

type Info = Readonly<CReviewInfo> | undefined

interface MarkStep {
  readonly from: number
  readonly to: number
  readonly mark: CTextMark
  readonly isStart: boolean
}

/**
 * Returns the rank of a step among those at the same position. Steps with a lower rank are applied first, so their
 * content ends up later in the text.
 */
function orderOf(step: object): number {
  // For a start, an insertion and an end all at atom 5, the start is applied first and the end
  // last. The text then reads end, inserted text, start, so neither range grows to include the
  // insertion.
  if (!('mark' in step)) return 1
  return 'isStart' in step && step.isStart === true ? 0 : 2
}

interface PairedTexts {
  readonly a: CCompareNode
  readonly b: CCompareNode
  readonly matching: TreeMatching<CCompareNode>
}

/** Yields all pairs of corresponding nodes in the order of the text. */
function* partnersIn({ a, matching }: PairedTexts): Generator<readonly [CCompareNode, CCompareNode]> {
  // The root pair itself isn't yielded, and nothing below a node without a partner is visited. A
  // row comes before the paragraphs in its cells.
  for (const node of a.children) {
    const partner = matching.get(node)
    if (!partner) continue
    yield [node, partner]
    yield* partnersIn({ a: node, b: partner, matching })
  }
}
