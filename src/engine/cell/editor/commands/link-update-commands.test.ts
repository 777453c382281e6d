/*
 * Checks how the values that formulas keep from other workbooks are updated, when an update is
 * offered, and what happens if it ends too late. Workbooks with links are built in memory, written
 * to bytes and opened again, so that the links also pass through the file format. Where a linked
 * file is needed, the source set on the editor answers with a short key, and a replaced
 * `platform.fetchBytes` turns this key into bytes or fails.
 */
import { beforeEach, expect, test } from 'vitest'
import { c_oZylRestrictionType } from '../../../common/base/constants/restriction-type'
import { platform } from '../../../common/base/platform'
import { resetEngine } from '../../../common/base/reset-engine'
import { XlsyFileWriter } from '../../../common/binary/xlsy/xlsy-file-writer'
import { CellRectangle } from '../../model/cell-rectangle'
import { ExternalReference, ExternalReferenceData } from '../../model/external/external-reference'
import type { Workbook } from '../../model/workbook'
import { testWorkbook } from '../../model/workbook.test-model'
import type { FindLinkedFile } from './link-update-commands'
import { TestScreens } from '../spreadsheet.test-model'

// The test of offers first opens links while no source may be set, although the test before it
// sets one.
beforeEach(resetEngine)

const bytesOf = (workbook: Workbook): Uint8Array<ArrayBuffer> => new XlsyFileWriter(workbook).write()

/** Returns screens with a new workbook that has a link to each of these files, and a formula that reads it. */
async function createLinked(paths: readonly string[]): Promise<TestScreens> {
  const screens = await TestScreens.open({ Sheet1: [] })
  const [sheet] = testWorkbook({ Prices: ['2'] }).sheets
  // Every link stores the same single cell, A1 with the value 2, so each formula starts at 2 * 10
  // = 20. A result of 20 later means that the old value was kept.
  const cells = [{ sheet: sheet!, range: new CellRectangle(0, 0) }]
  for (const [column, path] of paths.entries()) {
    const link = new ExternalReference(new ExternalReferenceData({ path })).withCells(cells)
    // Formulas name a link by its position in this list, counted from 1. The link is added before
    // its formula is entered, so that [1] in column 0 already has an entry.
    screens.editor.workbook.externalReferences.push(link)
    screens.sheet.getRangeByIndexes(0, column).setValueText(`=[${column + 1}]Prices!A1*10`)
  }
  return screens
}

/** Opens a file as the host does. */
async function open({ editor }: TestScreens, file: Uint8Array<ArrayBuffer>): Promise<void> {
  // The callback is registered before the bytes are handed over, so that the event can't be
  // missed.
  const opened = new Promise<void>(done => editor.zyl_registerCallback('zyl_onDocumentContentReady', done))
  editor.zyl_openDocumentBytes(file)
  await opened
}

const values = ({ sheet }: TestScreens): unknown[] => {
  const found: unknown[] = []
  sheet.visitExistingCells(new CellRectangle(0, 0, 9, 0), cell => void found.push(cell.text ?? cell.number))
  return found
}

test('links are updated in one step, and the workbooks that are not available are named', async () => {
  const screens = await createLinked(['New.xlsx', 'https://host/Away.xlsx', 'Gone.xlsx', 'Letter.docx', 'Lost.xlsx'])
  const { editor } = screens
  const files = new Map([
    ['new', bytesOf(testWorkbook({ Prices: ['3'] }))],
    ['letter', new TextEncoder().encode('DOCY;v10;0;')],
  ])
  platform.fetchBytes = async url => files.get(url) ?? Promise.reject(new Error('There is no network'))
  // Answers are taken in the order of the links, which works because the command waits for each
  // link before it asks for the next.
  const answers: Awaited<ReturnType<FindLinkedFile>>[] = [
    { url: 'new' },
    undefined,
    'deleted' as const,
    { url: 'letter' },
    { url: 'lost' },
  ]
  editor.zyl_setLinkedFileSource(async () => answers.shift())
  await open(screens, bytesOf(editor.workbook))
  // Listening begins after the document was opened, so that only the actions of the update are
  // counted.
  const actions = [screens.hear('zyl_onStartAction'), screens.hear('zyl_onEndAction')]
  const unavailable = await editor.zyl_updateExternalReferences(editor.zyl_getExternalReferences())
  // The deleted file isn't named here, because its link did get a result: the formula shows #REF!.
  // The letter is named because its bytes aren't a workbook, and the last file because fetching it
  // fails.
  expect(unavailable).toEqual(['Away.xlsx', 'Letter.docx', 'Lost.xlsx'])
  expect(values(screens)).toEqual([30, 20, '#REF!', 20, 20])
  expect(actions.map(({ length }) => length)).toEqual([1, 1])
  expect(editor.isDocumentModified()).toBe(true)

  editor.zyl_undo()
  expect([values(screens), editor.isDocumentModified()]).toEqual([[20, 20, 20, 20, 20], false])
  editor.zyl_redo()
  await open(screens, bytesOf(editor.workbook))
  expect(values(screens)).toEqual([30, 20, '#REF!', 20, 20])
})

test('an update is offered only for links that the host can find and the user may change', async () => {
  const screens = await createLinked(['Prices.xlsx'])
  const { editor } = screens
  const linked = bytesOf(editor.workbook)
  const offers = screens.hear('zyl_onNeedUpdateExternalReference')
  await open(screens, linked)
  editor.zyl_setLinkedFileSource(async () => undefined)
  await open(screens, bytesOf(testWorkbook({ Sheet1: ['1'] })))
  editor.zyl_setRestriction(c_oZylRestrictionType.View)
  await open(screens, linked)
  // This covers three openings: links without a source, a source without links, and both in view
  // mode.
  expect(offers).toHaveLength(0)
  editor.zyl_setRestriction(c_oZylRestrictionType.None)
  await open(screens, linked)
  expect(offers).toHaveLength(1)
})

test('an update is offered once for each cell that a new formula reads without knowing its value', async () => {
  const screens = await createLinked(['Prices.xlsx'])
  const { editor } = screens
  editor.zyl_setLinkedFileSource(async () => ({ url: 'new' }))
  platform.fetchBytes = async () => bytesOf(testWorkbook({ Prices: ['3', '4', '', '5'] }))
  await open(screens, bytesOf(editor.workbook))
  const offers = screens.hear('zyl_onNeedUpdateExternalReference')
  screens.select('A1:A3')
  editor.zyl_fillHandleDone()
  expect(offers).toHaveLength(1)
  await editor.zyl_updateExternalReferences(editor.zyl_getExternalReferences())
  expect(screens.sheet.visitCell(1, 0, cell => cell?.number)).toBe(40)
  // The filled formulas already read A2 and A3, and A3 is known to be empty since the update. Only
  // A4 is new, which makes the second offer.
  for (const text of ['=[1]Prices!A2', '=[1]Prices!A3', '=[1]Prices!A4']) {
    screens.sheet.getRangeByAddress('C1')!.setValueText(text)
  }
  expect(offers).toHaveLength(2)
})

test('an update that ends after another document was opened changes nothing', async () => {
  const screens = await createLinked(['Prices.xlsx'])
  const { editor } = screens
  const linked = bytesOf(editor.workbook)
  let answer: (found: 'deleted') => void = () => {}
  editor.zyl_setLinkedFileSource(() => new Promise(resolve => (answer = resolve)))
  const update = editor.zyl_updateExternalReferences(editor.zyl_getExternalReferences())
  await open(screens, linked)
  // The answer arrives when the editor already holds another workbook. If it were still applied,
  // A1 would show #REF! instead of 20.
  answer('deleted')
  expect([await update, values(screens), editor.isDocumentModified()]).toEqual([[], [20], false])
})
