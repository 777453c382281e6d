/*
 * Makes twelve random edits on a small sheet for each seed and checks that they can be undone,
 * redone and sent to a second workbook. `states` keeps a description of the workbook for each undo
 * step, and the undo and redo loops compare the workbook with it. Afterwards the collected changes
 * are applied to a fresh workbook, which must end up with the same description once format ids are
 * replaced by their contents.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { resetEngine } from '../../../common/base/reset-engine'
import { BorderSide, BorderStyle, CellBorder } from '../../format/cell-border'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { RgbColor } from '../../format/cell-colors'
import { styleCache } from '../../format/style-cache'
import { alignmentProperties, fontProperties, formatProperties } from '../../format/style-manager'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { applyFormatPainter } from '../fill/format-painter'
import { promote } from '../fill/promote'
import { SeriesFill, type SeriesType } from '../fill/series-fill'
import { applyIncomingChanges, collectChangesToSend, readIncomingChanges } from '../co-editing/change-stream'
import { SheetHyperlink } from '../sheet-hyperlink'
import { insertCells, removeRows } from '../structure/insert-delete'
import { moveBlock } from '../structure/move-block'
import type { Workbook } from '../workbook'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import type { Range } from './range'
import { setBorder, setSameBorder } from './range-borders'
import { clearRange } from './range-clear'
import { clearFormats, setFormat } from './range-format'
import { addHyperlink } from './range-hyperlinks'
import { mergeCells, unmergeCells } from './range-merge'
import { sortKeepingBorders, sortRange } from './range-sort'
import { setValueText } from './range-values'

/**
 * Top left corners lie in the first six rows and columns, so that later edits often hit cells that
 * earlier ones changed.
 */
const size = 6

function randomRange(sheet: Worksheet, random: Random): Range {
  const [row, column] = [random.below(size), random.below(size)]
  const cells = new CellRectangle(column, row, column + random.below(3), row + random.below(4))
  // The block of cells takes four of the seven places, so whole columns, whole rows and the whole
  // sheet come up less often.
  const { r1, c1, r2, c2 } = random.pick(
    cells,
    cells,
    cells,
    cells,
    new CellRectangle(cells.c1, 0, cells.c2, lastSheetRow),
    new CellRectangle(0, cells.r1, lastSheetColumn, cells.r2),
    new CellRectangle(0, 0, lastSheetColumn, lastSheetRow),
  )
  // CellRectangle takes columns first, but getRangeByIndexes takes rows first.
  return sheet.getRangeByIndexes(r1, c1, r2, c2)
}

function editOnce(sheet: Worksheet, random: Random): void {
  const range = randomRange(sheet, random)
  const { c1, r1 } = range.rectangle
  // Commands such as setValueText visit every cell of their range, so they get this block of at
  // most 4 by 4 cells. The other range can span the whole sheet.
  const cells = sheet.getRangeByIndexes(r1, c1, r1 + random.below(4), c1 + random.below(4))
  const color = new RgbColor({ rgb: random.pick(0xff0000, 0x00ff00) })
  const side = new BorderSide({ style: random.pick(BorderStyle.thin, BorderStyle.thick) })
  const border = new CellBorder({ [random.pick('start', 'top', 'end', 'bottom')]: side, vertical: side })
  // Each choice is a function, and the call at the end runs only the picked one. Values drawn
  // inside a function use up random numbers only when it runs, so adding or moving a choice
  // changes what the seeds do.
  random.pick(
    () => void setValueText(cells, random.pick('1', '2.5', 'b', 'A', 'Item 1', 'Jan', 'TRUE', '', '1/31/2024')),
    () => void setValueText(cells, random.pick('=J1+1', '=J1&$K$2', '=IF(J1>0,K2,J2)')),
    () => void setValueText(cells, '=J1*2', { arrayRange: cells.rectangle }),
    () =>
      void new SeriesFill(cells, { byColumns: random.pick(true, false), type: random.below(4) as SeriesType }).run(),
    () => void moveBlock(sheet, cells.rectangle, { row: random.below(size), column: random.below(size) }),
    () => setFormat(range, fontProperties.bold, random.pick(true, undefined)),
    () => setFormat(range, alignmentProperties.wrapText, random.pick(true, false)),
    () => setFormat(range, formatProperties.fill, new CellFill({ patternType: FillPattern.solid, fgColor: color })),
    () => setBorder(range, random.pick(border, undefined)),
    () => setSameBorder(range, border),
    () => clearFormats(range),
    () => clearRange(range, random.pick('contents', 'formats', 'links', 'all')),
    () => addHyperlink(cells, new SheetHyperlink({ location: random.pick('A1', 'B2') })),
    () => void mergeCells(cells, random.pick('all', 'centred', 'across')),
    () => unmergeCells(cells),
    () => void sortRange(cells, [{ line: c1, isDescending: random.pick(true, false) }]),
    () => void sortRange(cells, [{ line: r1 }], { byColumns: true }),
    () => void sortKeepingBorders(range, [{ line: c1 }]),
    () => void promote(cells, random.pick(true, false), random.below(12) - 4, { isCopy: random.pick(true, false) }),
    () => void promote(range, random.pick(true, false), random.below(12) - 4),
    () => void applyFormatPainter(range, cells),
    () => void insertCells(sheet, cells.rectangle, random.pick('right', 'down')),
    () => void removeRows(sheet, r1),
  )()
}

function openWorkbook(): Workbook {
  resetEngine()
  return testWorkbook({ Sheet1: ['1 | b | =J1*2', '3 | a', '2 | c | =A2+B2'] })
}

test.each(Array.from({ length: 100 }, (_, seed) => seed))(
  'seed %i: edits of ranges can be undone, redone and sent to another user',
  seed => {
    const random = new Random(seed)
    const workbook = openWorkbook()
    const { history } = workbook
    const sheet = workbook.sheets[0]!
    const states = [describeWorkbook(workbook)]
    for (let step = 0; step < 12; step++) {
      editOnce(sheet, random)
      // currentIndex is -1 before the first step, so entry 0 describes the untouched workbook and
      // entry n the state after n steps. An edit that adds no step writes its entry again.
      states[history.currentIndex + 1] = describeWorkbook(workbook)
      const merges = sheet.merges.all()
      // A merged area meets itself, so one result means that no other area overlaps it.
      expect(merges.every(({ range }) => sheet.merges.meeting(range).length === 1)).toBe(true)
    }
    while (history.undo()) expect(describeWorkbook(workbook)).toBe(states[history.currentIndex + 1])
    // Redoing everything also brings back the last state, which the other workbook must reach
    // below.
    while (history.redo()) expect(describeWorkbook(workbook)).toBe(states[history.currentIndex + 1])

    // The ids have to be resolved before openWorkbook runs again, since it resets the engine and
    // the lookup goes through the shared styleCache.
    const expected = withFormats(describeWorkbook(workbook))
    const changes = collectChangesToSend(workbook).map(({ bytes }) => bytes)
    const other = openWorkbook()
    applyIncomingChanges(other, readIncomingChanges(other, changes))
    expect(withFormats(describeWorkbook(other))).toBe(expected)
  },
)

/** Replaces the ids of formats with their contents, because each user's workbook numbers formats differently. */
function withFormats(description: string): string {
  return description.replaceAll(/format (\d+)/g, (_, id) => {
    // Missing parts become empty strings but keep their slashes, so a format with only a font
    // starts with "//key//" and one with only a fill with "/key///".
    const { border, fill, font, num, align, quotePrefix } = styleCache.getFormat(Number(id))!
    return [border, fill, font, num, align].map(part => part?.getKey() ?? '').join('/') + String(quotePrefix)
  })
}
