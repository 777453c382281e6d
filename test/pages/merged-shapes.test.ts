/*
 * Inserts two shapes at different cells, merges them, and compares the kinds of drawings and the
 * bytes of the workbook after undo and redo.
 */
import { expect } from 'vitest'
import { SheetUser } from './editor-user'
import { test } from './page-test'

test('two shapes on a sheet can be merged, and merging them can be undone and redone', async ({ openPage }) => {
  const user = new SheetUser(await openPage('about:blank'))
  await user.open('budget')
  const kinds = () => user.ask(({ workbook }) => workbook.activeSheet!.drawings.list.map(({ kind }) => kind))
  for (const [cell, preset] of [
    ['B5', 'ellipse'],
    ['C7', 'rect'],
  ] as const) {
    await user.select(cell)
    await user.ask((editor, name) => editor.zyl_addShapeOnSheet(name), preset)
  }
  await user.page.keyboard.press('Control+A')
  expect(await user.ask(editor => editor.zyl_mergeShapes('unite'))).toBe(true)
  expect(await kinds()).toEqual(['shape'])
  const saved = await user.bytes()
  // Two insertions and one merge make three steps, so the sheet has no drawings after them.
  expect(await user.pressAll('undo')).toBe(3)
  expect(await kinds()).toEqual([])
  await user.pressAll('redo')
  expect(await user.bytes()).toBe(saved)
})
