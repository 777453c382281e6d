import { expect, test, vi } from 'vitest'

test('editors start without the code of pivot tables, equations and charts, and load that of charts on demand', async () => {
  // A test that ran before in the same process may still be loading some of this code.
  await vi.dynamicImportSettled()
  vi.resetModules()
  const loaded: string[] = []
  vi.doMock(import('../engine/common/charts/model/chart-drawing'), load => (loaded.push('model'), load()))
  vi.doMock(import('../engine/common/binary/charts/frame-content'), load => (loaded.push('files'), load()))
  vi.doMock(import('../engine/common/charts/painters/all-painters'), load => (loaded.push('painters'), load()))
  vi.doMock(import('../engine/word/math/all-math'), load => (loaded.push('equations'), load()))
  vi.doMock(import('../engine/cell/pivot/pivot-store'), load => (loaded.push('pivot tables'), load()))
  await import('../engine/cell/editor/spreadsheet-editor')
  await import('../engine/word/editor/word-editor')
  await import('../engine/slide/editor/presentation-editor')
  expect(loaded).toEqual([])
  const { loadCharts } = await import('../engine/common/binary/drawing/frame-records')
  await loadCharts()
  // The files and the painters import the model at the same time, in which case its mock may be skipped.
  expect(loaded).toEqual(expect.arrayContaining(['files', 'painters']))
})
