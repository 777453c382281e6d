/*
 * Records which close callbacks Escape runs, and in what order, with a back key that does nothing.
 */
import { expect, test } from 'vitest'
import { OpenPanels } from './open-panels'

test('Escape closes the topmost panel, but neither the search nor a screen with its own buttons', () => {
  const panels = new OpenPanels({ pop_registerCallback() {}, pop_clear() {} })
  const closed: string[] = []
  const open = (name: string, options?: Parameters<OpenPanels['add']>[1]) =>
    panels.add(() => closed.push(name), options)
  open('panel')
  open('page')
  open('search', { coversDocument: false })
  const leave = open('comment', { closesOnEscape: false })
  panels.pressEscape()
  expect(closed).toEqual([])
  // This only removes the entry, without calling its close callback.
  leave()
  // The third press does nothing, because the remaining search doesn't cover the document.
  for (let press = 0; press < 3; press++) panels.pressEscape()
  expect(closed).toEqual(['page', 'panel'])
})
