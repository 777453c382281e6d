import { beforeEach, expect, test } from 'vitest'
import { History, useHistory } from '../../../common/base/history/history'
import { isTextRun } from '../paragraph/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { addText, removeItems } from './run-content'
import { CTextRun } from './text-run'

let history: History

beforeEach(() => {
  history = new History()
  useHistory(history)
  history.createPoint()
})

function runOf({ content }: CParagraph, index = 0): CTextRun {
  const item = content[index]
  if (!item || !isTextRun(item)) throw new Error(`Item ${index} is no run`)
  return item
}

test.each([
  // before             change                             after
  ['one| two', (run: CTextRun) => addText(run, 'x', 3), 'onex| two'],
  ['one| two', (run: CTextRun) => addText(run, 'x', 4), 'one| xtwo'],
  ['one| two', (run: CTextRun) => addText(run, 'x'), 'one| twox'],
  ['a[bc]|d', (run: CTextRun) => addText(run, 'x', 1), 'ax[bc]|d'],
  ['a[bc]|d', (run: CTextRun) => addText(run, 'x', 2), 'a[bxc]|d'],
  ['ab|cd', (run: CTextRun) => removeItems(run, 1, 2), 'a|d'],
  ['ab[cde]|f', (run: CTextRun) => removeItems(run, 4, 2), 'ab[cd]|'],
  ['ab|[cde]f', (run: CTextRun) => removeItems(run, 0, 4), '|[e]f'],
  ['abc|', (run: CTextRun) => removeItems(run, 1, 0), 'abc|'],
  ['abc|', (run: CTextRun) => removeItems(run, 1, 9), 'a|'],
])('%s changes', (before, change, after) => {
  const paragraph = textParagraph(before)
  change(runOf(paragraph))
  expect(describe(paragraph)).toBe(after)
  const text = after.replace(/[|[\]]/g, '')
  expect([history.undo() && describeText(paragraph), history.redo() && describeText(paragraph)]).toEqual([
    before.replace(/[|[\]]/g, ''),
    text,
  ])
})

function describeText(paragraph: CParagraph): string {
  return describe(paragraph).replace(/[|[\]]/g, '')
}
