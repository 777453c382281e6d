/*
 * Tests the comment commands through a test editor with small sheets. The tests add comments, then
 * check the ids, events, selection and errors that follow from further commands. They cover
 * moving, deleting and restoring commented cells, hidden and merged cells, resolved comments and
 * protected sheets.
 */
import { expect, test } from 'vitest'
import type { CommentCommands } from '../../../common/editor/comments/comment-commands'
import { zyl_CCommentData } from '../../../common/editor/comments/comment-data'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { mergeCells } from '../../model/range/range-merge'
import { TestScreens } from '../spreadsheet.test-model'

function commentOf(text: string): zyl_CCommentData {
  const comment = new zyl_CCommentData()
  comment.zyl_putText(text)
  return comment
}

test('events report comments on cells that are added, changed, removed or restored', async () => {
  const screens = await TestScreens.open({ One: ['a', 'b'], Two: ['c'] })
  const { editor } = screens
  const commands: CommentCommands = editor
  // The lists fill up as events arrive, one entry of arguments per event, so listening has to
  // start before the first command.
  const added = screens.hear('zyl_onAddComment')
  const came = screens.hear('zyl_onAddComments')
  const gone = screens.hear('zyl_onRemoveComment')
  const changed = screens.hear('zyl_onChangeCommentData')

  screens.select('A2')
  expect(commands.zyl_canAddComment()).toBe(true)
  commands.zyl_addComment(commentOf('why?'))
  const [[id] = []] = added as [string][]
  // The id given to hosts joins the id of the sheet with that of the comment, which tells the
  // commands where to look.
  expect(id).toBe(`sheet${screens.sheet.id}_${screens.sheet.comments[0]!.id}`)
  expect([commands.zyl_canAddComment(), commands.zyl_getCommentsHere()]).toEqual([false, [id]])

  const answered = commentOf('why?')
  answered.zyl_addReply(commentOf('so'))
  expect(commands.zyl_changeComment(id!, answered)).toBe(true)
  // The same data is sent again with a second reply, and the two stored replies must still get
  // different ids.
  answered.zyl_addReply(commentOf('oh'))
  expect(commands.zyl_changeComment(id!, answered)).toBe(true)
  const { replies } = screens.sheet.comments[0]!
  expect(new Set(replies?.map(reply => reply.id)).size).toBe(2)
  expect(changed).toHaveLength(2)
  screens.select('A1')
  editor.zyl_insertLines('rows')
  // A row inserted above moves the comment from row index 1 to 2, but this doesn't count as a
  // change of its data, so there are still two change events.
  expect([screens.sheet.comments[0]?.row, changed.length]).toEqual([2, 2])
  editor.zyl_undo()
  screens.select('A2')

  editor.zyl_deleteLines('rows')
  expect(gone).toEqual([[id]])
  editor.zyl_undo()
  // A comment restored by undo is reported by the event for several comments, not by the one for a
  // newly added comment.
  expect(came).toHaveLength(1)
  editor.zyl_showWorksheet(1)
  expect(commands.zyl_getCommentsHere()).toEqual([])
  commands.zyl_showComment(id!)
  expect([editor.zyl_getActiveWorksheetIndex(), commands.zyl_getCommentsHere()]).toEqual([0, [id]])
  // Three steps remain: the added comment and its two changes. The inserted and deleted rows were
  // undone before.
  expect(screens.undoAll()).toBe(3)
})

test('a tap on a comment selects its cell only if the cell is visible', async () => {
  const screens = await TestScreens.open({ One: ['a', 'b', 'c'] })
  const { editor, sheet } = screens
  screens.select('A2')
  editor.zyl_addComment(commentOf('why?'))
  const [id = ''] = editor.zyl_getCommentsHere()
  // Only row 2 is hidden, so the comment can't be shown and the selection stays at A3. Once A2:A3
  // is merged, the visible row 3 makes the cell reachable.
  editor.zyl_setLinesHidden('rows', true)
  screens.select('A3')
  editor.zyl_showComment(id)
  expect(sheet.selection.activeRange.toA1()).toBe('A3')
  mergeCells(sheet.getRangeByAddress('A2:A3')!)
  screens.select('A1')
  editor.zyl_showComment(id)
  expect(sheet.selection.activeRange.toA1()).toBe('A2:A3')
})

test('a cell with a resolved comment still has that comment, and accepts no other', async () => {
  const { editor } = await TestScreens.open({ One: ['a'] })
  editor.zyl_addComment(commentOf('why?'))
  const [id = ''] = editor.zyl_getCommentsHere()
  const solved = commentOf('why?')
  solved.zyl_putSolved(true)
  editor.zyl_changeComment(id, solved)
  expect([editor.zyl_canAddComment(), editor.zyl_getCommentsHere()]).toEqual([false, [id]])
})

test('comments on a protected sheet cannot be changed or removed', async () => {
  const screens = await TestScreens.open({ One: ['a'] })
  const { editor } = screens
  editor.zyl_addComment(commentOf('why?'))
  const [id = ''] = editor.zyl_getCommentsHere()
  screens.sheet.protection = new SheetProtectionInfo({ sheet: true, objects: true }).share()
  expect([editor.zyl_changeComment(id, commentOf('no')), editor.zyl_removeComment(id)]).toEqual([false, false])
  // Each refused command reports the error once, hence two entries, and the text stays as it was.
  expect([screens.sheet.comments[0]?.text, screens.errors]).toEqual(['why?', Array(2).fill('ProtectedSheetCellError')])
})
