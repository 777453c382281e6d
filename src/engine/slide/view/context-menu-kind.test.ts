/*
 * Checks which context menu fits a selection, where each row overrides only some fields of a shown
 * slide with nothing selected.
 */
import { expect, test } from 'vitest'
import { getContextMenuKind } from './context-menu-kind'

/**
 * The start stays at (10, 10), so ends(10, 10) selects nothing, while moving one coordinate is
 * enough.
 */
const ends = (x: number, y: number) => ({ start: { x: 10, y: 10, height: 5 }, end: { x, y, height: 5 } })

test.each([
  ['Slide', { hasSlide: false, hasTable: true }],
  ['Slide', {}],
  ['Object', { hasTable: true }],
  ['SelectedObjects', { selectedObjects: 1, hasTable: true }],
  ['Slide', { selectedObjects: 1, isEditingText: true, text: ends(10, 10) }],
  ['SelectedText', { selectedObjects: 1, isEditingText: true, text: ends(20, 10) }],
  ['SelectedText', { isEditingText: true, text: ends(10, 20) }],
])('the context menu is of the kind %s for %j', (kind, selection) => {
  const nothing = { hasSlide: true, isEditingText: false, selectedObjects: 0, hasTable: false }
  expect(getContextMenuKind({ ...nothing, ...selection })).toBe(kind)
})
