/*
 * Tests records whose code is loaded when first needed, with pivot tables as the example. `load`
 * writes a payload while the pivot code is present, then starts again with fresh modules that lack
 * it. The tests read that payload with a loader that works and with one that fails.
 */
import { expect, test, vi } from 'vitest'

/** Loads the modules without the code for pivot tables, and creates the payload of a workbook that has pivot tables. */
async function load() {
  const { pivotWorkbook } = await import('../../../cell/pivot/pivot.test-model')
  await import('./pivot-records')
  const { XlsyFileWriter } = await import('./xlsy-file-writer')
  const payload = new XlsyFileWriter(pivotWorkbook()).write()
  // Later imports create new modules, in which the kinds of the pivot records are not registered.
  // The reader, the writer and `Workbook` must therefore be imported after this, or they would
  // belong to the old modules.
  vi.resetModules()
  await import('../../../cell/model/registrations')
  await import('./registrations')
  const [{ XlsyFileReader }, writer, { Workbook }, { runWithCode }, { registerLaterRecords }, numbers] =
    await Promise.all([
      import('./xlsy-file-reader'),
      import('./xlsy-file-writer'),
      import('../../../cell/model/workbook'),
      import('../../base/needs-code'),
      import('./later-records'),
      import('./record-numbers'),
    ])
  const read = (purpose: 'document' | 'data', bytes = payload) => {
    const workbook = new Workbook()
    new XlsyFileReader(purpose).read(bytes, workbook)
    return workbook
  }
  const write = (workbook: InstanceType<typeof Workbook>) => new writer.XlsyFileWriter(workbook).write()
  const { SheetRecord, WorkbookRecord } = numbers
  const records = { sheet: [SheetRecord.PivotTables], workbook: [WorkbookRecord.PivotCaches] }
  return { read, write, runWithCode, register: registerLaterRecords.bind(undefined, records) }
}

test('code is loaded for the first workbook that needs it, but not if only values are read', async () => {
  const { read, runWithCode, register } = await load()
  // The import sits in a function, so registering it loads nothing, and the mock counts how often
  // it is asked for.
  const bring = vi.fn(() => import('./pivot-records'))
  register(bring)
  expect([read('data').sheets.length, bring.mock.calls.length]).toEqual([2, 0])
  // Outside `runWithCode` the read throws because the code is missing. Inside, it succeeds once
  // the code is loaded, and the loader has run once in all.
  expect(() => read('document')).toThrow('code')
  const workbook = await runWithCode(() => read('document'))
  expect([workbook.sheets[1]!.pivotTables.length, bring.mock.calls.length]).toEqual([2, 1])
})

test('records are saved again unchanged if their code cannot be loaded', async () => {
  const { read, write, runWithCode, register } = await load()
  register(() => Promise.reject(new Error('offline')))
  const workbook = await runWithCode(() => read('document'))
  expect(workbook.sheets[1]!.pivotTables).toEqual([])
  const saved = write(workbook)
  // No `runWithCode` is needed here: after the failed load, reading goes on without the code.
  expect(write(read('document', saved))).toEqual(saved)
  // This registers the kinds after all. The tables then appear from the same bytes, which shows
  // that their records were kept whole.
  await import('./pivot-records')
  expect(read('document', saved).sheets[1]!.pivotTables.map(({ name }) => name)).toEqual(['One', 'Two'])
})
