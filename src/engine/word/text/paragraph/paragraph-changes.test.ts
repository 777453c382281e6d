/*
 * Checks how a paragraph copes with recorded changes that are replayed, damaged or sent by someone
 * else, and how its own changes are classified. Before each test a new history with one open point
 * is put in place, and the later tests read the recorded changes back from it. Changes are either
 * built by hand with `createChange` and redone, or taken from the history as bytes and loaded
 * again.
 */
import { beforeEach, expect, test } from 'vitest'
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { loadChanges } from '../../../common/base/co-editing/load-changes'
import { History, useHistory } from '../../../common/base/history/history'
import { changeBytes } from '../../../common/base/history/sent-changes'
import { createChange } from '../../../common/base/history/zyl-dfh'
import { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry } from '../../../common/base/object-registry'
import { RunDFH } from '../run/run-dfh'
import { CTextRun } from '../run/text-run'
import { CParagraphNearPos, isTextRun } from '../cursor/content-pos'
import { typeTextAtCursor } from '../typing/typing'
import { TestContainer } from './container.test-model'
import { CParagraph } from './paragraph'
import { describe, textParagraph } from './paragraph.test-model'
import { isMarksOnly } from './paragraph-changes'
import { insertContentItem, runsOf } from './paragraph-content'
import { ParagraphDFH } from './paragraph-dfh'

let history: History

beforeEach(() => {
  history = useHistory(new History())
  history.createPoint()
})

/** Applies a change that adds items, as another user could send it. */
function addItems(paragraph: CParagraph, ids: readonly string[]): void {
  // The writes have to follow the order in which `readBody` reads them: the number of ids first,
  // the ids themselves last.
  const stream = new MemoryStream()
  stream.writeInt32(ids.length)
  stream.writeBool(false)
  stream.writeInt32(0)
  for (const id of ids) stream.writeString(id)
  const change = createChange(ParagraphDFH.AddItems, paragraph)
  change?.readBody(new BinaryStreamReader(stream.getData()))
  change?.redo()
}

test("a change can't add items that are already in a paragraph or contain the paragraph themselves", () => {
  const paragraph = textParagraph('a')
  const other = textParagraph('b')
  const loose = new CTextRun()
  const holder = new CTextRun()
  // Puts the paragraph inside the run `holder`, as with text in a drawing. Adding that run to the
  // paragraph would make it contain itself.
  paragraph.parent = Object.assign(new TestContainer(), { holder })
  const standing = other.content[0]?.id ?? ''
  // The ids stand for a paragraph instead of an item, an item with a parent, the run around the
  // paragraph, no object at all, and a free run named twice. Only the free run may go in, and only
  // once.
  addItems(paragraph, [other.id, standing, holder.id, 'missing', loose.id, loose.id])
  expect(paragraph.content.map(item => item.id === loose.id)).toEqual([true, false, false])
})

test('a damaged change of all formatting leaves plain text', () => {
  const paragraph = textParagraph('a')
  const [run] = runsOf(paragraph)
  // No body is read before `redo`, so these changes carry no properties. The formatting of the
  // mark is changed through the paragraph, not through a run.
  for (const type of [ParagraphDFH.Pr, RunDFH.MarkProps]) createChange(type, paragraph)?.redo()
  if (run) createChange(RunDFH.Props, run)?.redo()
  expect([paragraph.pr, paragraph.markPr, run?.pr].map(props => props?.hasAny())).toEqual([false, false, false])
})

test('search results are discarded when another user changes the paragraph', () => {
  const paragraph = objectRegistry.whileLoading(() => textParagraph('find me|'))
  const run = paragraph.content.find(isTextRun)
  if (!run) throw new Error('There is a run')
  const found = () => {
    // The result covers "find", from 0 to 4 in the run.
    const result = { start: new CParagraphNearPos(run, 0), end: new CParagraphNearPos(run, 4, { isEnd: true }) }
    paragraph.searchResults.set('1', result)
    return result
  }
  const { start, end } = found()
  typeTextAtCursor(paragraph, ' not')
  insertContentItem(paragraph, 0, new CTextRun())
  // The user's own edits keep the result. The new empty run moves its start from item 0 to item 1,
  // and the end stays at 4 because the text was typed behind it.
  expect([paragraph.searchResults.size, start.getContentPos()?.get(0), end.position]).toEqual([1, 1, 4])
  // The first recorded change is the typing, so loading it again as a foreign change adds " not" a
  // second time and empties the results.
  const [sent] = changeBytes(history)
  if (sent) loadChanges(history, [sent])
  expect([paragraph.searchResults.size, describe(paragraph)]).toEqual([0, 'find me not not|'])
})

test('a change that adds only an empty run is distinguished from visible changes', () => {
  const paragraph = textParagraph('a|')
  // A copy is needed because the original run already has a parent, and such items aren't
  // accepted.
  const text = textParagraph('b').content[0]?.copy({})
  insertContentItem(paragraph, 0, new CTextRun())
  if (text) insertContentItem(paragraph, 0, text)
  typeTextAtCursor(paragraph, 'c')
  const changes = history.points[0]?.items.map(({ change }) => change) ?? []
  // Of the three edits, only the empty run counts as marks only. The copied run is added by the
  // same type of change but has text, and typing "c" records another type.
  expect(changes.filter(isMarksOnly)).toHaveLength(1)
  expect(changes.filter(change => change.type === ParagraphDFH.AddItems)).toHaveLength(2)
})
