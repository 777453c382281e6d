/*
 * Applies random edits to a small text and compares its saved bytes over time. Each seed gives a
 * repeatable series of edits and undo steps, with a byte string kept for every point of the
 * history. After each edit, all paragraphs must keep the structure that the paragraph class
 * promises. At the end everything is undone, redone, and replayed from the sent changes into a
 * freshly opened text, which must give the same bytes each time.
 */
import { describe as group, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { CoEditingManager, useCoEditing } from '../../../common/base/co-editing/co-editing-manager'
import { loadChanges } from '../../../common/base/co-editing/load-changes'
import { History, useHistory } from '../../../common/base/history/history'
import { changeBytes } from '../../../common/base/history/sent-changes'
import { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry } from '../../../common/base/object-registry'
import { resetEngine } from '../../../common/base/reset-engine'
import { addHyperlink } from '../containers/add-hyperlink'
import { CHyperlinkContainer } from '../containers/hyperlink-container'
import { CInlineContainer } from '../containers/inline-container'
import { CSimpleField } from '../containers/simple-field'
import { createFieldRuns } from '../fields/field-char'
import { TestFieldDocument } from '../fields/field-document.test-model'
import { updateFields } from '../fields/field-editing'
import { createTextRun } from '../fields/field-result'
import type { ParagraphItem } from '../item-contract'
import { addCommentMarks } from '../marks/comment-range'
import { DocComment } from '../marks/doc-comment'
import { CTextMark } from '../marks/text-mark'
import { Jc } from '../props/paragraph-props'
import type { RunPropsRequest } from '../props/run-props'
import { BorderValue, CBorder, ShdClear } from '../props/shading-border-measure'
import { CTabStop } from '../props/tab-stops'
import { addText } from '../run/run-content'
import { CTextPrItem } from '../run/text-pr-item'
import { CTextRun } from '../run/text-run'
import { CParagraphContentPos } from '../cursor/content-pos'
import { removeSelection, selectAll, setSelectionContentPos } from '../cursor/paragraph-selection'
import { contentPosOf } from '../cursor/text-walk'
import { addAtCursor, typeTextAtCursor, removeAtCursor } from '../typing/typing'
import { correctContent, setContentPos } from './content-correction'
import { removeHyperlink } from './hyperlink-range'
import { CParagraph } from './paragraph'
import { textParagraph } from './paragraph.test-model'
import { isItemParent, runsOf } from './paragraph-content'
import { stepIndent } from './paragraph-indents'
import { stepSelectionFontSize } from './paragraph-run-props'
import { setBorder, setJc, setNumPr, setParagraphIndent, setShd, setTabs } from './paragraph-setters'
import { clearParagraphFormatting, removeFromList, setParagraphStyle } from './paragraph-style'
import { appendParagraph, splitParagraph } from './split-join'

/** A text in which paragraphs are added and removed by splitting and joining. */
class Body extends TestFieldDocument {
  readonly list = this.addList()
}

/** Opens the text with which every user begins. */
function openBody(): { body: Body; history: History } {
  // The test calls this twice, and the second text has to match the first, because the changes of
  // the first are loaded into it.
  resetEngine()
  const history = useHistory(new History())
  const body = objectRegistry.whileLoading(() => {
    const opened = new Body()
    objectRegistry.register(opened)
    opened.setParagraphs(['one two/ three', 'a{link}b', ''].map(text => textParagraph(text, { parent: opened })))
    return opened
  })
  return { body, history }
}

/** Returns all bytes that saving would write. */
function bytesOf({ paragraphs, comments }: Body): string {
  const stream = new MemoryStream()
  comments.writeRecord(stream)
  const writeItems = (items: readonly ParagraphItem[]): void => {
    for (const item of items) {
      // The paragraph's record holds only references to its items, so an item that the registry
      // doesn't find under its id would be lost for other users.
      if (objectRegistry.get(item.id) !== item) throw new Error(`Item ${item.id} is not registered`)
      if (item instanceof CTextRun || item instanceof CInlineContainer || item instanceof CTextMark)
        item.writeRecord(stream)
      // Containers such as hyperlinks hold runs of their own, and a wrong undo inside them would
      // go unnoticed without this step.
      if (isItemParent(item)) writeItems(item.content)
    }
  }
  for (const paragraph of paragraphs) {
    paragraph.writeRecord(stream)
    writeItems(paragraph.content)
  }
  objectRegistry.drainReferencedObjects()
  return stream.toBase64()
}

/**
 * Checks the rules that hold at any time, even when the cursor has left empty runs behind.
 */
function expectNormalForm({ content, cursor, selection }: CParagraph): void {
  const last = content.length - 1
  const isRun = (index: number) => content[index] instanceof CTextRun
  // Holds the number of elements of each run with an end mark, including runs inside containers.
  // The expected `[1]` thus means that there is one such run and that it contains nothing but the
  // mark.
  const marks = [...runsOf({ content })].flatMap(run => (run.holdsEndMark() ? run.elements.length : []))
  expect([marks, content[last] instanceof CTextRun && content[last].holdsEndMark(), isRun(last - 1)]).toEqual([
    [1],
    true,
    true,
  ])
  content.forEach((item, i) => {
    expect(item.parent?.content).toBe(content)
    // The run after an item can't be the one with the end mark. With a link at index 1, the
    // shortest valid content is run, link, run, end run: 2 is less than `last`, which is 3.
    if (!isRun(i)) expect([isRun(i - 1), isRun(i + 1) && i + 1 < last]).toEqual([true, true])
  })
  // The indexes of the selection must be valid even while it isn't used.
  for (const index of [cursor.index, selection.start, selection.end]) expect(content[index]).toBeDefined()
}

/**
 * Checks that no empty item is left over. This only holds directly after a correction, because later the cursor may
 * have left an empty run.
 */
function expectNothingSuperfluous({ content, cursor }: CParagraph): void {
  // The first run and the last two are left out, because they have to exist even if they are
  // empty. Index `i` of the slice is `i + 1` in `content`, so `i + 2` is the item that follows.
  content.slice(1, -2).forEach((item, i) => {
    const isBeforeRun = content[i + 2] instanceof CTextRun
    if (item instanceof CTextMark || item.staysWhenEmpty) return
    // An empty run may stay if the cursor is in it or if it separates two items, as between two
    // adjacent links. In front of another run it would be superfluous, and an empty container
    // always is.
    if (item.isEmpty() && i + 1 !== cursor.index) expect([item.itemKind, isBeforeRun]).toEqual(['run', false])
  })
}

function randomPosition(paragraph: CParagraph, random: Random): CParagraphContentPos {
  const runs = [...runsOf(paragraph)]
  const run = runs[random.below(runs.length)]
  // The added 1 allows the position behind the last element. In the end run, this is the place
  // behind the end mark.
  const path = run && contentPosOf({ run, position: random.below(run.elements.length + 1) })
  return path ?? new CParagraphContentPos(0, 0)
}

const formats: readonly RunPropsRequest[] = [
  { Bold: true },
  { Bold: null },
  { FontSize: 20 },
  { RStyle: 'x', Caps: true },
]
/**
 * Includes characters made of several code points: a letter with two accents, a family of joined
 * emoji, and flags made of pairs of letters. Deleting and moving must cope with them.
 */
const words = ['x', 'two words', 'e\u0301\u0323', '👩‍👩‍👧', '\t\n', '🇩🇪🇫🇷']

type Edit = (paragraph: CParagraph, random: Random, body: Body) => void

/**
 * Each entry is equally likely, so repeating one raises its share. Removing is listed three times
 * and typing twice.
 */
const edits: readonly Edit[] = [
  (paragraph, random) => typeTextAtCursor(paragraph, random.pick(...words)),
  (paragraph, random) => typeTextAtCursor(paragraph, random.pick(...words)),
  (paragraph, random) => addAtCursor(paragraph, new CTextPrItem(random.pick(...formats))),
  (paragraph, random) => stepSelectionFontSize(paragraph, random.below(2) === 0),
  (paragraph, random) => setJc(paragraph, random.pick(Jc.Left, Jc.Center, undefined)),
  (paragraph, random) => setNumPr(paragraph, random.pick(...listsOf(paragraph), null), random.below(10)),
  paragraph => removeFromList(paragraph),
  (paragraph, random) => stepIndent(paragraph, random.pick('increase', 'decrease')),
  (paragraph, random) => setParagraphIndent(paragraph, { Left: random.below(3) }, random.below(2) === 0),
  (paragraph, random) => setTabs(paragraph, [new CTabStop({ Pos: random.below(3) })]),
  (paragraph, random) => setShd(paragraph, random.pick(undefined, { Value: ShdClear }), true),
  (paragraph, random) => setBorder(paragraph, new CBorder({ Value: BorderValue.Single }), random.pick('Top', 'Left')),
  (paragraph, random, body) => {
    // The names lead to different paths: the default style is stored as no style at all, and only
    // the style for list items keeps the list when direct formatting is removed.
    const name = random.pick('heading 1', 'List Paragraph', 'Normal')
    setParagraphStyle(paragraph, body.surroundings.styles.findIdByName(name), { keepsDirect: random.below(2) === 0 })
  },
  paragraph => clearParagraphFormatting(paragraph),
  paragraph => {
    const run = new CTextRun()
    addText(run, 'new')
    addAtCursor(paragraph, new CHyperlinkContainer().fill([run]))
  },
  paragraph => void removeHyperlink(paragraph),
  remove,
  remove,
  remove,
  (paragraph, _, body) => {
    // Splitting only fills the new paragraph. It has to be inserted into the body too, or its text
    // would be missing from the compared bytes.
    const next = new CParagraph(body)
    splitParagraph(paragraph, next)
    body.insertParagraphs(paragraph, [next])
  },
  paragraph => addAtCursor(paragraph, new CSimpleField('SEQ fig \\* roman').fill([createTextRun('iv')])),
  paragraph => {
    // The runs are added one by one, so their order is right only if the cursor ends up behind
    // each added run.
    for (const run of createFieldRuns('SEQ fig', { result: '12' })) addAtCursor(paragraph, run)
  },
  (_, random, body) => void updateFields(body.fields.fields.slice(random.below(3))),
  (paragraph, random, body) => body.bookmarks.add(random.pick('Here', 'There'), paragraph),
  (paragraph, _, body) => {
    const comment = new DocComment()
    body.comments.add(comment)
    addCommentMarks(paragraph, comment.id)
  },
  (paragraph, random) => void addHyperlink(paragraph, { address: random.pick('x', 'y') }),
]

function listsOf({ parent }: CParagraph): readonly string[] {
  return parent instanceof Body ? [parent.list.id] : []
}

/** Removes text and joins paragraphs at their edges, as a container does. */
function remove(paragraph: CParagraph, random: Random, body: Body): void {
  // At the start of a paragraph, it is joined to the one before it; otherwise the next one is
  // joined to it. For the paragraph at index 2, these are the pairs 1 and 2, or 2 and 3.
  const result = removeAtCursor(paragraph, random.pick('backwards', 'forwards'))
  const index = body.paragraphs.indexOf(paragraph) + (result === 'atStart' ? -1 : 0)
  const [first, second] = body.paragraphs.slice(Math.max(index, 0), index + 2)
  // An index of -1 means that there is no paragraph before the first one. A removal that has
  // changed text needs no join.
  if (result === 'changed' || index < 0 || !first || !second) return
  removeSelection(first)
  appendParagraph(first, second, { takesProps: random.below(2) === 0 })
  // The caller corrects only the paragraph it picked, and that one is gone if it was joined to the
  // one before it.
  correctContent(first)
  body.removeElements([second])
}

function editOnce(body: Body, random: Random): void {
  const paragraph = body.paragraphs[random.below(body.paragraphs.length)]
  if (!paragraph) return
  removeSelection(paragraph)
  setContentPos(paragraph, randomPosition(paragraph, random))
  // One edit in five applies to the whole paragraph, one to a random range in either direction,
  // and the other three to the cursor alone.
  const selected = random.below(5)
  if (selected === 0) selectAll(paragraph, random.pick(1, -1))
  if (selected === 1)
    setSelectionContentPos(paragraph, randomPosition(paragraph, random), randomPosition(paragraph, random))
  edits[random.below(edits.length)]?.(paragraph, random, body)
  removeSelection(paragraph)
  // A join may have removed the paragraph from the body.
  if (!body.paragraphs.includes(paragraph)) return
  correctContent(paragraph)
  expectNothingSuperfluous(paragraph)
}

/**
 * With several users, new paragraphs lock themselves when they are created, which a single user's
 * edits never reach.
 */
class SeveralUsers extends CoEditingManager {
  override isSingleUser(): boolean {
    return false
  }
}

group('random edits', () => {
  test.each(Array.from({ length: 30 }, (_, seed) => seed))(
    'seed %i: edits leave well-formed paragraphs, and can be undone, redone and replayed',
    seed => {
      const random = new Random(seed)
      const { body, history } = openBody()
      if (seed % 3 === 0) useCoEditing(new SeveralUsers())
      // `states[0]` is the text before the first point. The index of the history is that of its
      // latest applied point, so the current text belongs to `index + 1`.
      const states = [bytesOf(body)]
      for (let step = 0; step < 100; step++) {
        if (random.below(10) === 0) {
          history.undo()
          expect(bytesOf(body)).toBe(states[history.index + 1])
          continue
        }
        // The point comes before the edit, so that one undo takes back the whole edit, including
        // its corrections.
        history.createPoint()
        editOnce(body, random)
        body.paragraphs.forEach(expectNormalForm)
        // A new edit discards the points that were undone, and their states must go too. If the
        // new point has index 4, states 0 to 4 are kept and the new one becomes state 5.
        states.length = history.index + 1
        states.push(bytesOf(body))
      }
      while (history.undo()) expect(bytesOf(body)).toBe(states[history.index + 1])
      while (history.canRedo()) {
        history.redo()
        expect(bytesOf(body)).toBe(states[history.index + 1])
      }
      // Taken after everything is redone, so that it covers all points, and before `openBody`
      // resets the engine.
      const sent = changeBytes(history)
      const other = openBody()
      // A skipped change would mean that the other text lacks something the change refers to.
      expect(loadChanges(other.history, sent).skipped).toBe(0)
      expect(bytesOf(other.body)).toBe(states[history.index + 1])
    },
  )
})
