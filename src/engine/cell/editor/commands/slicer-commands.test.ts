/*
 * Checks how slicers filter tables, by tapping their buttons through the drawing controller and
 * comparing the hidden rows and the remaining buttons with short strings. A `Seller` holds the
 * workbook, table and slicers of a test; `drag` changes them, and `buttons` and `shownRows` read
 * the result. The later tests follow slicers through undo, structural changes, copying, pasting
 * and grouping, and through files that are written and read again. Imports without names are there
 * for what their modules do when they load.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { resetEngine } from '../../../common/base/reset-engine'
import '../../../common/binary/xlsy/registrations'
import '../../../common/binary/xlsy/slicer-forms'
import { XlsyFileReader } from '../../../common/binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../../../common/binary/xlsy/xlsy-file-writer'
import { readCopiedSheet, sheetPayload } from '../../../common/clipboard/sheet-payload'
import { groupSelection } from '../../../common/drawing/control/commands/group-commands'
import { removeSelectedDrawings } from '../../../common/drawing/control/commands/remove-drawings'
import { clearSelection, selectAll, selectDrawing } from '../../../common/drawing/control/selection/selection'
import { pointerDown, pointerMove, pointerUp } from '../../../common/drawing/control/controller'
import type { DrawingPointer } from '../../../common/drawing/control/gestures/pointer-state'
import { drawingFields, transformFields } from '../../../common/drawing/objects/drawing-props'
import { DrawingAnchor } from '../../model/drawings/drawing-anchor'
import { anchorOf, insertDrawingIntoSheet } from '../../model/drawings/sheet-drawings'
import { AnchorKind } from '../../../common/drawing/objects/sheet-anchor'
import { copyWorksheet, createWorksheet, removeWorksheet } from '../../model/book/workbook-sheets'
import { CellRectangle } from '../../model/cell-rectangle'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { insertColumns, removeColumns, removeRows } from '../../model/structure/insert-delete'
import { replaceTable, withRange } from '../../model/tables/table-changes'
import { Workbook } from '../../model/workbook'
import { describeWorkbook } from '../../model/workbook.test-model'
import { TestUser } from '../../view/book/book-view.test-model'
import { propertiesOfDrawings } from '../../view/clipboard/copied-workbook'
import { pasteDrawings } from '../../view/clipboard/paste-drawings'
import { insertSlicers } from '../../view/commands/slicer-insert'
import { hoverDrawings } from '../../view/drawings/drawing-gestures'
import '../../view/drawings/drawing-layer'
import { drawingAreas } from '../../view/drawings/sheet-drawing-area'
import { drawingObjectsOf } from '../../view/drawings/sheet-drawing-objects'
import '../../view/filters/slicer-filter'
import { buttonBox } from '../../pivot/slicer/slicer-layout'
import { addSlicer, tableColumnSource } from '../../pivot/slicer/slicer-changes'
import { setSlicerProperties, SlicerProperties } from '../../pivot/slicer/slicer-properties'
import { SlicerShape } from '../../pivot/slicer/slicer-shape'

beforeEach(resetEngine)

/**
 * The first row holds the headers, so the data are in rows 1 to 5, counted from 0. The expected
 * strings follow from this: North is in rows 1 and 4, and 2023 in rows 1 and 2.
 */
const rows = ['Region|Year|Sales', 'North|2023|5', 'South|2023|7', 'East|2024|1', 'North|2024|2', 'West|2024|9']

/** A user with a table of sales and a slicer for each of the given columns. */
class Seller extends TestUser {
  /**
   * An empty list gives a table without slicers, so that a test can insert them later as a step of
   * its own.
   */
  constructor(columns: readonly string[] = ['Region', 'Year']) {
    super(rows)
    // The table is created outside the history, so undo in a test can take back the slicers but
    // not the table under them.
    this.workbook.history.withoutRecording(() => {
      // The rectangle is given as first column, first row, last column and last row, all
      // inclusive: columns 0 to 2 and rows 0 to 5, with the header.
      addFilterOrTable(this.sheet, new CellRectangle(0, 0, 2, 5), 'TableStyleMedium2', { displayName: 'Sales' })
    })
    this.insert(columns)
  }

  /** Inserts slicers side by side. */
  insert(columns: readonly string[]): void {
    const { view, sheet, workbook } = this
    const objects = drawingObjectsOf(view)
    // Inserting and positioning form one action, so a single undo removes all slicers of the call.
    workbook.history.runAction(ActionDescription.Unnamed, () => {
      insertSlicers(view, columns)
      // The offset comes from the place in the list: 0, 55, 110. Drawings that were already on the
      // sheet are moved too.
      sheet.drawings.list.forEach((panel, i) => {
        transformFields.offX.set(panel, i * 55)
        panel.recalculate()
      })
      objects.placed(sheet.drawings.list)
    })
    objects.deselect()
  }

  /**
   * Counts through the sheets in order: with two slicers on the first sheet, index 2 is the first
   * slicer on the second sheet. Slicers inside a group are not found, as the search covers just
   * the top level of each drawing list. The result is undefined, despite its type, if the index is
   * too high.
   */
  panel(index: number): SlicerShape {
    const panels = this.workbook.sheets.flatMap(({ drawings }) => drawings.list)
    return panels.filter(drawing => drawing instanceof SlicerShape)[index]!
  }

  /** Returns the buttons of a slicer. Selected buttons are in capitals, and those without data in brackets. */
  buttons(index: number): string {
    const { values = [] } = this.panel(index).shown ?? {}
    return values
      .map(({ text, visible, hasNoData }) => {
        // Digits have no capitals, so a selected year looks like an unselected one. For years,
        // only the brackets and the order tell something.
        const shown = visible ? text.toUpperCase() : text.toLowerCase()
        return hasNoData ? `(${shown})` : shown
      })
      .join(' ')
  }

  /** Puts a finger on the first button, moves it over the others and lifts it on the last one. */
  drag(index: number, ...names: readonly string[]): void {
    const panel = this.panel(index)
    // The controller belongs to the sheet that `this.sheet` returns, while `panel` counts the
    // slicers of all sheets. The index must therefore be that of a slicer on this sheet.
    const { controller } = drawingObjectsOf(this.view, this.view.sheetViewOf(this.sheet.id))
    const shown = panel.shown!
    const layout = panel.layoutOf(shown)
    // All points are computed before the first event, from one state of the slicer. Names must
    // match the text of the cells exactly, so "South" works and "SOUTH" doesn't. The name ""
    // stands for the button of blank cells.
    const points = names.map(name => {
      const { x, y, width, height } = buttonBox(
        layout,
        shown.values.findIndex(({ text }) => text === name),
        panel.scroll,
      )
      // The box is in the slicer's own coordinates. Its centre is mapped to the sheet, and both
      // coordinates go into each mapping.
      return [panel.transform.mapX(x + width / 2, y + height / 2), panel.transform.mapY(x + width / 2, y + height / 2)]
    }) as [number, number][]
    const pointer: DrawingPointer = {
      isPressed: true,
      button: 'left',
      clickCount: 1,
      ctrl: false,
      shift: false,
      isFinger: true,
    }
    // With a single name there are no moves, and the last point is also the first one, which makes
    // a tap.
    pointerDown(controller, pointer, ...points[0]!, 0)
    for (const point of points.slice(1)) pointerMove(controller, pointer, ...point, 0)
    pointerUp(controller, { ...pointer, isPressed: false }, ...points.at(-1)!, 0)
  }

  get shownRows(): string {
    return [1, 2, 3, 4, 5].filter(row => !this.sheet.isRowHidden(row)).join('')
  }
}

describe('slicers of tables', () => {
  test('a tap filters the table, and other slicers show which values are left', () => {
    const user = new Seller()
    expect([user.buttons(0), user.buttons(1)]).toEqual(['EAST NORTH SOUTH WEST', '2023 2024'])
    user.drag(0, 'South')
    // South is only in row 2, which has the year 2023, so no row is left for 2024. The other
    // regions get no brackets, although their rows are hidden by the slicer's own filter.
    expect([user.shownRows, user.buttons(0), user.buttons(1)]).toEqual(['2', 'east north SOUTH west', '2023 (2024)'])
    user.drag(0, 'East', 'North')
    // Without multiple selection, a new gesture replaces the old choice: South is dropped, East
    // brings row 3, and North rows 1 and 4.
    expect([user.shownRows, user.buttons(0)]).toEqual(['134', 'EAST NORTH south west'])
    user.panel(0).isMultiSelect = true
    user.drag(0, 'North')
    user.drag(0, 'West')
    // Now a tap switches one button: from East and North, North goes off and West comes on. Rows 3
    // and 5 are both from 2024, so 2023 moves to the end in brackets.
    expect([user.shownRows, user.buttons(0), user.buttons(1)]).toEqual(['35', 'EAST north south WEST', '2024 (2023)'])
    // Switching off the last selected buttons selects all buttons again.
    user.drag(0, 'East', 'West')
    // The finger jumps from East to West without touching the buttons between them. If North and
    // South had been switched too, rows 1, 2 and 4 would be left.
    expect([user.shownRows, user.buttons(0)]).toEqual(['12345', 'EAST NORTH SOUTH WEST'])
  })

  test('a slicer above rows that it hides keeps its height, even if its file attaches it to cells', () => {
    const user = new Seller(['Region'])
    const { sheet, view } = user
    const panel = user.panel(0)
    const objects = drawingObjectsOf(view)
    transformFields.offY.set(panel, 12)
    panel.drawingBase = new DrawingAnchor(panel, { kind: AnchorKind.TwoCell })
    anchorOf(panel).sheet = sheet.drawings
    // The cells are taken from the bounds at this moment, so the offset has to be set before.
    anchorOf(panel).cellsFromBounds()
    const { extY } = panel
    user.drag(0, 'West')
    objects.layOutAll()
    // West is only in row 5, so rows 1 to 4 are hidden beneath the slicer. Its height must still
    // be the one measured before the tap.
    expect([user.shownRows, panel.extY]).toEqual(['5', extY])
  })

  test('the part of a slicer under the mouse is highlighted until the mouse leaves it', () => {
    const user = new Seller(['Region', 'Year'])
    drawingObjectsOf(user.view).layOutAll()
    const [first, second] = [user.panel(0), user.panel(1)]
    // Moves the mouse to a point in a slicer's own coordinates, or off the drawings if no slicer
    // is given, and returns what is highlighted in both slicers.
    const hover = (panel: SlicerShape | undefined, x = 10, y = 13) => {
      const [area] = drawingAreas(user.view.activeSheetView)
      const point = panel && { x: panel.transform.mapX(x, y), y: panel.transform.mapY(x, y) }
      hoverDrawings(user.view, point && area!.toCanvas(point))
      return [first.hovered, second.hovered]
    }
    expect(hover(first)).toEqual([{ button: 0 }, undefined])
    expect(hover(second, 47, 4)).toEqual([undefined, { icon: 1 }])
    expect(hover(undefined)).toEqual([undefined, undefined])
  })

  test('each tap is one undo step, and undo can also remove the slicers', () => {
    const user = new Seller([])
    // Collects the states to compare: 0 without slicers, 1 with slicers, 2 with South selected.
    const states = [describeWorkbook(user.workbook)]
    user.insert(['Region', 'Year'])
    states.push(describeWorkbook(user.workbook))
    user.drag(0, 'South')
    states.push(describeWorkbook(user.workbook))
    const { history } = user.workbook
    history.undo()
    expect(describeWorkbook(user.workbook)).toBe(states[1])
    history.undo()
    expect(describeWorkbook(user.workbook)).toBe(states[0])
    history.redo()
    history.redo()
    expect(describeWorkbook(user.workbook)).toBe(states[2])
    expect(user.buttons(0)).toBe('east north SOUTH west')
  })

  test('undo after a tap stays on the sheet of the slicer', () => {
    const user = new Seller()
    // `sheet` keeps the sheet of the slicer, whereas `user.sheet` changes when another sheet is
    // shown.
    const { workbook, sheet } = user
    // The new sheet is not recorded, so the undo below takes back the choice of values and not the
    // sheet.
    const elsewhere = workbook.history.withoutRecording(() => createWorksheet(workbook))
    workbook.showSheet(elsewhere)
    const [value, ...others] = user.panel(0).shown!.values
    const values = [value!, ...others.map(each => ({ ...each, visible: false }))]
    // The values are applied by an event, because `drag` would use the controller of the sheet
    // that is shown now.
    workbook.eventBus.trigger('applySlicerValues', sheet.slicers[0]!, values)
    expect(user.buttons(0)).toBe('EAST north south west')
    workbook.history.undo()
    expect([user.sheet, user.buttons(0)]).toEqual([elsewhere, 'EAST NORTH SOUTH WEST'])
  })

  test('slicers adapt to typed values, renamed tables and columns, and deleted and restored columns', () => {
    const user = new Seller()
    const { sheet, workbook } = user
    sheet.getRangeByAddress('A6')!.setValueText('Isles')
    expect(user.buttons(0)).toBe('EAST ISLES NORTH SOUTH')
    sheet.getRangeByAddress('A1')!.setValueText('Land')
    const table = sheet.tables[0]!
    replaceTable(sheet, table, Object.assign(table.copy(), { displayName: 'Sold' }))
    expect(workbook.slicerCaches[0]?.tableCache?.toObject()).toMatchObject({ table: 'Sold', column: 'Land' })
    insertColumns(sheet, 0)
    user.drag(0, 'East')
    expect(user.shownRows).toBe('3')
    // The inserted column has moved the table to the right, so column 1 is the one with the
    // regions, now named Land.
    removeColumns(sheet, 1)
    expect(user.panel(0).shown?.isDisabled).toBe(true)
    const opened = new Workbook()
    new XlsyFileReader().read(new XlsyFileWriter(workbook).write(), opened)
    const { slicers, drawings } = opened.sheets[0]!
    expect([slicers.map(({ name }) => name), drawings.list.length, opened.slicerCaches.length]).toEqual([
      ['Year'],
      1,
      1,
    ])
    // One undo restores the column but not the state before the tap, so East is still the only
    // selected button.
    workbook.history.undo()
    expect(user.buttons(0)).toBe('EAST isles north south')
  })

  test('deleting a table also deletes its slicers, and deleting the last slicer also deletes its cache', () => {
    const user = new Seller(['Region', 'Region', 'Year'])
    const { sheet, workbook } = user
    const other = createWorksheet(workbook)
    const before = describeWorkbook(workbook)
    // Covers rows 0 to 5, and so the whole table with its header.
    removeRows(sheet, 0, 6)
    expect([workbook.slicerCaches, sheet.slicers, sheet.drawings.list, other.slicers]).toEqual([[], [], [], []])
    expect(workbook.dependencyGraph.names.all().map(({ name }) => name)).toEqual([])
    workbook.history.undo()
    expect(describeWorkbook(workbook)).toBe(before)
    expect(user.buttons(0)).toBe('EAST NORTH SOUTH WEST')
  })

  test('files contain slicers with their caches and settings', () => {
    const user = new Seller()
    const { workbook } = user
    const properties = { caption: 'Where', columnCount: 2, sortOrder: 1, hidesNoData: true }
    setSlicerProperties(workbook, 'Region', Object.assign(new SlicerProperties(), properties))
    user.drag(1, '2024')
    // The order is descending here. South is missing rather than in brackets, because it has no
    // row from 2024 and values without data are hidden.
    expect(user.buttons(0)).toBe('WEST NORTH EAST')
    const payload = new XlsyFileWriter(workbook).write()
    const opened = new Workbook()
    new XlsyFileReader().read(payload, opened)
    expect(new XlsyFileWriter(opened).write()).toEqual(payload)
    const panel = opened.sheets[0]!.drawings.list.find(drawing => drawing instanceof SlicerShape)
    expect(panel?.shown?.slicer.toObject()).toMatchObject({ name: 'Region', caption: 'Where', columnCount: 2 })
    expect(panel?.shown?.values.map(({ text }) => text)).toEqual(['West', 'North', 'East'])
  })

  test('dates have a button each in chronological order, and months are sorted as in the year', () => {
    const user = new Seller(['Region', 'Year'])
    const { sheet } = user
    const dates = ['3/8/2024', '1/5/2023', '2/7/2024', '2/6/2024', '']
    const months = ['March', 'January', 'May', 'April', 'Other']
    dates.forEach((text, i) => sheet.getRangeByIndexes(i + 1, 0).setValueText(text))
    months.forEach((text, i) => sheet.getRangeByIndexes(i + 1, 1).setValueText(text))
    // The blank cell in row 5 has a button with empty text at the end, hence the space that closes
    // the string.
    expect(user.buttons(0)).toBe('1/5/2023 2/6/2024 2/7/2024 3/8/2024 ')
    expect(user.buttons(1)).toBe('JANUARY MARCH APRIL MAY OTHER')
    user.drag(0, '2/6/2024')
    // Row 4 has 2/6/2024 and April. The months without data follow in the order of the year, and
    // "Other", which is no month, stays last.
    expect([user.shownRows, user.buttons(1)]).toEqual(['4', 'APRIL (JANUARY) (MARCH) (MAY) (OTHER)'])
    user.drag(0, '')
    expect(user.shownRows).toBe('5')
  })

  test('long columns are read in pieces, and the slicer waits for them', async () => {
    const user = new Seller(['Region'])
    const { sheet, workbook } = user
    workbook.history.withoutRecording(() => {
      const table = sheet.tables[0]!
      // Rows 6 to 12,000 are blank, which adds the empty button at the end of the expected
      // strings.
      const ref = new CellRectangle(0, 0, 2, 12_000)
      replaceTable(sheet, table, withRange(table, ref))
    })
    expect(user.panel(0).shown).toMatchObject({ isReading: true, isDisabled: false })
    await expect.poll(() => user.buttons(0)).toBe('EAST NORTH SOUTH WEST ')
    sheet.getRangeByAddress('A2')!.setValueText('Centre')
    // The old buttons are shown until all values have been read.
    expect(user.buttons(0)).toBe('EAST NORTH SOUTH WEST ')
    // North is still there, since A2 replaced just the one in row 1 and row 4 has another.
    await expect.poll(() => user.buttons(0)).toBe('CENTRE EAST NORTH SOUTH WEST ')
  })

  test('a slicer whose table was deleted with its sheet is disabled until undo, and is not saved', () => {
    const user = new Seller(['Region'])
    const { sheet, workbook } = user
    const elsewhere = createWorksheet(workbook)
    const { name } = addSlicer(elsewhere, tableColumnSource(sheet.tables[0]!, 'Region'))
    const panel = new SlicerShape()
    // The name links the drawing to the slicer that was added to the sheet.
    drawingFields.slicerName.set(panel, name)
    insertDrawingIntoSheet(elsewhere, panel)
    removeWorksheet(workbook, 0)
    expect(panel.shown?.isDisabled).toBe(true)
    const opened = new Workbook()
    new XlsyFileReader().read(new XlsyFileWriter(workbook).write(), opened)
    const [only] = opened.sheets
    expect([opened.slicerCaches, only!.slicers, only!.drawings.list]).toEqual([[], [], []])
    workbook.history.undo()
    expect(panel.shown?.isDisabled).toBe(false)
  })

  test('slicers on a copied sheet filter the copied table', () => {
    const user = new Seller()
    const { workbook, sheet } = user
    const before = describeWorkbook(workbook)
    copyWorksheet(workbook, sheet)
    const copy = workbook.sheets[1]!
    expect(copy.slicers.map(({ name, cache }) => [name, cache])).toEqual([
      ['Region 1', 'Slicer_Region1'],
      ['Year 1', 'Slicer_Year1'],
    ])
    // Caches 0 and 1 belong to the slicers of the first sheet, so 2 is the first one made for the
    // copy. It has to refer to the copied table, or a tap would filter the wrong one.
    expect(workbook.slicerCaches[2]?.tableCache?.table).toBe(copy.tables[0]?.name)
    user.drag(0, 'South')
    expect([user.buttons(0), user.buttons(2)]).toEqual(['east north SOUTH west', 'EAST NORTH SOUTH WEST'])
    // The first undo takes back the tap, the second the copied sheet.
    workbook.history.undo()
    workbook.history.undo()
    expect(describeWorkbook(workbook)).toBe(before)
  })

  test('pasting a slicer creates a new one, also after cutting', () => {
    const user = new Seller(['Region'])
    const { workbook, sheet, view } = user
    const objects = drawingObjectsOf(view)
    const paste = (isCut: boolean): void => {
      const [panel] = sheet.drawings.list
      clearSelection(objects.controller)
      selectDrawing(objects.controller, panel!, 0)
      // The slicer is copied before it is removed, as the payload is made from what is on the
      // sheet.
      const copied = readCopiedSheet(sheetPayload(sheet, [], propertiesOfDrawings(sheet)))!
      if (isCut) removeSelectedDrawings(objects.controller)
      pasteDrawings(view, { sheet: copied, range: new CellRectangle(0, 0) })
    }
    paste(false)
    // The pasted slicer has a new name but shares the cache, unlike slicers on a copied sheet,
    // which get caches of their own.
    expect(sheet.slicers.map(({ name, cache }) => [name, cache])).toEqual([
      ['Region', 'Slicer_Region'],
      ['Region 1', 'Slicer_Region'],
    ])
    workbook.history.undo()
    expect(sheet.slicers).toHaveLength(1)
    paste(true)
    expect([sheet.slicers.length, user.buttons(0)]).toEqual([1, 'EAST NORTH SOUTH WEST'])
  })

  test('deleting a group also deletes the slicers in it', () => {
    const user = new Seller()
    const { workbook, sheet, view } = user
    const { controller } = drawingObjectsOf(view)
    selectAll(controller)
    groupSelection(controller)
    expect(sheet.drawings.list).toHaveLength(1)
    removeSelectedDrawings(controller)
    expect([workbook.slicerCaches, sheet.slicers, sheet.drawings.list]).toEqual([[], [], []])
    workbook.history.undo()
    // The slicers are counted on the sheet, because `panel` doesn't look into the restored group.
    expect(sheet.slicers).toHaveLength(2)
  })
})
