/*
 * Checks the zoom arithmetic and the precedence of the menu kinds with plain values, without a
 * view or an editor.
 */
import { expect, test } from 'vitest'
import { fitZoom, getContextMenuKind } from './slide-touch'

// Height decides the first rows: 604 / 600 gives 100.67, less 0.5 and truncated 100. Notes leave
// 508, so 84.67 becomes 84. Without a slide, 100 becomes 99 in the same way.
test.each([
  // what            changes                                 zoom
  ['a wide view', {}, 100],
  ['a low view', { notesHeight: 96 }, 84],
  ['no slide', { slideWidth: 0, slideHeight: 0 }, 99],
  ['a tiny view', { viewWidth: 50 }, 5],
])('fits the whole slide into the view: %s', (_what, changes, zoom) => {
  const view = { viewWidth: 2000, pixelRatio: 2, viewHeight: 177.8, topHeight: 12.7, notesHeight: 0, margin: 10 }
  // The slide has 640 by 600 layout pixels, in a space of 980 by 604.
  expect(fitZoom({ ...view, slideWidth: 169.34, slideHeight: 158.75, ...changes })).toBe(zoom)
})

const ends = (x: number, y: number) => ({ start: { x: 10, y: 10, height: 5 }, end: { x, y, height: 5 } })

// A missing slide outranks the table, and selected text outranks objects. A mere caret, with equal
// ends, gives 'Slide' even though an object is selected.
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
