/**
 * Developer page with a sheet that can be scrolled by finger or wheel, and whose cells are selected with a tap. The
 * hash of the address sets the zoom, the direction and the first cell that isn't frozen, such as "#2,rtl,C5".
 */

import { installPlatform, sizeCanvas } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { setMetricsMode } from '../../engine/common/libfont/face-metrics'
import { loadFontList, noteTextChars } from '../../engine/common/libfont/font-loader'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import { CellRectangle } from '../../engine/cell/model/cell-rectangle'
import { setViewSetting } from '../../engine/cell/model/sheet-settings'
import { LoneSheetOwner } from '../../engine/cell/view/lone-sheet-owner'
import { redrawSelectionMarks } from '../../engine/cell/view/sheet-painting/selection-marks'
import { columnAtX, rowAtY } from '../../engine/cell/view/sheet/cell-hit-tests'
import { freezePanes } from '../../engine/cell/view/sheet/freeze-panes'
import { withMerges } from '../../engine/cell/view/sheet/merge-expansion'
import type { SheetGridView } from '../../engine/cell/view/sheet/sheet-grid-view'
import { initMetrics } from '../../engine/cell/view/sheet/sheet-metrics'
import { scrollPosition, scrollStepOf, scrollTo } from '../../engine/cell/view/sheet/visible-range'
import { addRangeCommands } from './support/range-commands'
import { sampleSheet } from './sample-files/sheet'

/**
 * Opens a sample sheet on four canvases once the fonts have loaded, and applies the settings from
 * the address to it. Buttons, the address and pointers change the view or its sheet, and a drawing
 * call then makes the change visible. A change of zoom also needs initMetrics before that drawing.
 * Pointer input is split by distance: a press that moves scrolls the sheet, and one that stays in
 * place selects a cell.
 */
const host = document.querySelector<HTMLElement>('#view')!
const newCanvas = () => document.createElement('canvas')
const canvases = { cells: newCanvas(), markers: newCanvas(), highlight: newCanvas(), overlay: newCanvas() }

function open(): void {
  for (const canvas of Object.values(canvases)) {
    host.append(canvas)
    sizeCanvas(canvas, host.clientWidth, host.clientHeight)
  }
  const sheet = sampleSheet()
  const owner = new LoneSheetOwner(sheet.workbook, canvases)
  const view = owner.openSheet(sheet)

  // Applies the words of the hash in order: in "#2,rtl,C5" the 2 is a positive number and sets the
  // zoom, rtl sets the direction, and C5 is read as a cell. A setting that the new hash doesn't
  // mention stays as it was.
  const readAddress = (): void => {
    for (const word of location.hash.slice(1).split(',')) {
      const cell = CellRectangle.fromA1(word)
      if (Number(word) > 0) owner.setZoom(Number(word))
      else if (word === 'rtl') setViewSetting(sheet, 'rightToLeft', true)
      else if (cell) freezePanes(view, undefined, { column: cell.c1, row: cell.r1 })
    }
    // Runs once after all words, so the metrics fit the final zoom.
    initMetrics(view)
    view.draw()
  }
  readAddress()
  window.addEventListener('hashchange', readAddress)
  followPointers(view)

  const onClick = (id: string, act: () => void): void => {
    document.querySelector(`#${id}`)!.addEventListener('click', () => {
      act()
      view.draw()
    })
  }
  addRangeCommands(sheet, () => view.draw())
  onClick('freeze', () => freezePanes(view))
  onClick('direction', () => setViewSetting(sheet, 'rightToLeft', !view.isRightToLeft))
  // The factors undo each other, as 0.8 * 1.25 = 1.
  for (const [id, factor] of [
    ['smaller', 0.8],
    ['larger', 1.25],
  ] as const) {
    onClick(id, () => {
      owner.setZoom(view.zoom * factor)
      initMetrics(view)
    })
  }
}

function followPointers(view: SheetGridView): void {
  // The event from which the next movement is measured. It is undefined while nothing is pressed,
  // so moves of a hovering mouse are ignored.
  let last: PointerEvent | undefined
  let hasMoved = false
  const scrollBy = (x: number, y: number): void => {
    const { horizontal, vertical } = scrollPosition(view)
    // Converts CSS pixels to device pixels and then to the units of the scroll position. With a
    // pixel ratio of 2 and a step of 40, 20 pixels give 1 unit.
    const steps = view.pixelRatio / scrollStepOf(view)
    if (scrollTo(view, { horizontal: horizontal + x * steps, vertical: vertical + y * steps })) view.draw()
  }
  host.addEventListener('pointerdown', event => {
    last = event
    hasMoved = false
    host.setPointerCapture(event.pointerId)
  })
  host.addEventListener('pointermove', event => {
    if (!last) return
    // Previous minus current, so the content follows the finger: moving up gives a positive y and
    // scrolls down.
    const [x, y] = [last.clientX - event.clientX, last.clientY - event.clientY]
    // Below 6 pixels the press still counts as a tap. The starting event is kept meanwhile, so
    // slow small moves add up and aren't lost.
    if (!hasMoved && Math.hypot(x, y) < 6) return
    hasMoved = true
    last = event
    // Horizontal positions grow to the left in a sheet from right to left, so x changes its sign.
    scrollBy(view.isRightToLeft ? -x : x, y)
  })
  host.addEventListener('pointerup', event => {
    last = undefined
    // A press that has scrolled must not select the cell on which it happens to end.
    if (hasMoved) return
    const { left, top } = host.getBoundingClientRect()
    // The hit tests take device pixels relative to the sheet, hence the pixel ratio. A tap outside
    // the cells finds no column or row and leaves the selection alone.
    const column = columnAtX(view, (event.clientX - left) * view.pixelRatio)
    const row = rowAtY(view, (event.clientY - top) * view.pixelRatio)
    if (!column || !row) return
    const { model } = view
    const position = { row: row.row, column: column.column }
    // The range grows to whole merged areas, while the position stays the tapped cell.
    model.selection.reset(withMerges(model, new CellRectangle(column.column, row.row)), position)
    redrawSelectionMarks(view)
  })
  host.addEventListener('wheel', event => scrollBy(event.deltaX, event.deltaY))
}

// Platform, metrics mode and font folder are set before loading begins; open runs when the listed
// fonts are ready.
installPlatform(pagePlatform)
setMetricsMode('plain')
const fonts = new URL('../../assets/editor91/v104/fonts/cn/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/` })
noteTextChars('مرحبا بالعالم 天地玄黄 😀')
loadFontList([{ name: 'Calibri' }, { name: 'Arial' }], open)
