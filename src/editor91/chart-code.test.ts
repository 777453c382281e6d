import { expect, test, vi } from 'vitest'

const loaded = vi.hoisted((): string[] => [])
vi.mock(import('../engine/common/charts/model/chart-drawing'), load => (loaded.push('model'), load()))
vi.mock(import('../engine/common/binary/charts/frame-content'), load => (loaded.push('files'), load()))
vi.mock(import('../engine/common/charts/painters/all-painters'), load => (loaded.push('painters'), load()))
vi.mock(import('../engine/word/math/all-math'), load => (loaded.push('equations'), load()))
vi.mock(import('../engine/cell/pivot/pivot-store'), load => (loaded.push('pivot tables'), load()))

test('editors start without the code of pivot tables, equations and charts, and load that of charts on demand', async () => {
  await import('../engine/cell/editor/spreadsheet-editor')
  await import('../engine/word/editor/word-editor')
  await import('../engine/slide/editor/presentation-editor')
  expect(loaded).toEqual([])
  const { loadCharts } = await import('../engine/common/binary/drawing/frame-records')
  await loadCharts()
  // The files and the painters import the model at the same time, in which case its mock may be skipped.
  expect(loaded).toEqual(expect.arrayContaining(['files', 'painters']))
})
