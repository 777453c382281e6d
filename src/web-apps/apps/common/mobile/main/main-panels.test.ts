/*
 * Opens panels in turn on a new `MainPanels` and checks what remains: a covering panel closes the
 * one before it, while the floating button and the search stay open.
 */
import { expect, test } from 'vitest'
import { MainPanels, type PanelName } from './main-panels'

test.each<[names: PanelName[], open: PanelName[]]>([
  [
    ['add', 'edit'],
    ['fab', 'edit'],
  ],
  [
    ['navigation', 'edit'],
    ['fab', 'edit'],
  ],
  [
    ['edit', 'search'],
    ['fab', 'search'],
  ],
  [
    ['search', 'edit', 'searchSettings'],
    ['fab', 'search', 'searchSettings'],
  ],
  [
    ['edit', 'fab'],
    ['fab', 'edit'],
  ],
])('when the panels %j are opened one after another, %j are open at the end', (names, open) => {
  const panels = new MainPanels()
  for (const name of names) panels.openOptions(name)
  // Results come in this order, not in the order of opening, so `edit` followed by `fab` is
  // expected as `fab`, `edit`.
  const all: PanelName[] = ['fab', 'search', 'add', 'edit', 'settings', 'navigation', 'searchSettings']
  expect(all.filter(name => panels.isOpen(name))).toEqual(open)
})
