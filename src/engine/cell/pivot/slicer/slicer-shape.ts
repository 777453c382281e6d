import { c_oZylError } from '../../../common/base/constants/error-ids'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { GraphicObjectsController } from '../../../common/drawing/control/controller'
import type { PointerAnswer, PressPlace } from '../../../common/drawing/control/gestures/pointer-state'
import { copyDrawingProps, type DrawingCopyOptions } from '../../../common/drawing/objects/copy-options'
import { drawInPlace } from '../../../common/drawing/objects/shape/draw-shape'
import { Stale } from '../../../common/drawing/objects/drawing-staleness'
import { type DrawingKind, GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { isExportingPicture } from '../../../common/graphics/drawing-picture'
import type { Point } from '../../../common/graphics/matrix-2d'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { SheetDrawings } from '../../model/drawings/sheet-drawings'
import type { AutoFilterValueItem } from '../../model/filters/filter-dialog-values'
import type { Workbook } from '../../model/workbook'
import { type CopiedSlicer, addPastedSlicer } from './copied-slicers'
import { type ButtonSelection, drawButtons } from './slicer-buttons'
import { drawHeader } from './slicer-header'
import { layOutSlicer, scrollBarOf, scrollToButton, type SlicerLayout } from './slicer-layout'
import { connectedTables } from './sliced-field'
import { removeSlicerDrawing } from './slicer-changes'
import { type HoveredPart, partUnder, pressSlicer } from './slicer-press'
import type { SlicerCacheInfo, SlicerInfo } from './slicer-records'
import { findSlicedColumn, findSlicer, findSlicerCache, isLostCache } from './slicer-registry'
import { type BarPart, drawScrollBar } from './slicer-scroll-bar'
import { componentsOf, drawFrame, fillColor, styleBorder, styleFormat } from './slicer-style'
import { SlicerTexts } from './slicer-text'
import { itemValues } from './slicer-values'

/** Class numbers of slicer drawings, from the range 8600 to 8699 (see `ZylDFH`). */
const SlicerDFH = { Drawing: 8600 } as const

/** The data that a slicer drawing shows. */
export interface ShownSlicer {
  readonly workbook: Workbook
  readonly slicer: Readonly<SlicerInfo>
  readonly values: readonly AutoFilterValueItem[]
  /** Whether some buttons are not selected. */
  readonly isFiltered: boolean
  /** Whether the slicer can't be used, because there is nothing to filter or filtering is forbidden. */
  readonly isDisabled: boolean
  /** Whether the values are still being read for the first time. */
  readonly isReading: boolean
}

/**
 * Drawing of a slicer panel. It can be on any sheet and refers to its slicer by name. Its user interface state, such as
 * the scroll position, isn't saved.
 */
export class SlicerShape extends GraphicObjectBase {
  get kind(): DrawingKind {
    return 'slicer'
  }

  get classNumber(): number {
    return SlicerDFH.Drawing
  }

  override get isSolid(): boolean {
    return true
  }

  override get hidesRows(): boolean {
    return true
  }

  readonly texts = new SlicerTexts(this)
  /** Whether a tap adds a button to the selection or removes it, instead of selecting it alone. */
  isMultiSelect = false
  /** Scroll position of the buttons in mm. Undefined until the first layout with buttons. */
  private ownScroll: number | undefined = undefined
  /** Selection that is shown during a press. Undefined otherwise. */
  selection: ButtonSelection | undefined = undefined
  pressedButton: number | undefined = undefined
  pressedBarPart: BarPart | undefined = undefined
  /** Part under the mouse pointer. */
  hovered: HoveredPart | undefined = undefined
  /** Slicer of the drawing from which this one was copied. */
  private copied: CopiedSlicer | undefined = undefined

  private get workbook(): Workbook | undefined {
    const { parent } = this
    return parent instanceof SheetDrawings ? parent.workbook : undefined
  }

  /** Cache of the slicer, or undefined if the slicer or its cache is missing. */
  get cache(): Readonly<SlicerCacheInfo> | undefined {
    const { workbook, props } = this
    return workbook && findSlicerCache(workbook, findSlicer(workbook, props.slicerName)?.slicer.cache)
  }

  /** Data to show, or undefined if the drawing isn't on a sheet or its slicer is missing. */
  get shown(): ShownSlicer | undefined {
    const { workbook, props } = this
    const { slicer } = (workbook && findSlicer(workbook, props.slicerName)) ?? {}
    if (!workbook || !slicer) return undefined
    const cache = findSlicerCache(workbook, slicer.cache)
    const found = cache && itemValues(workbook, cache)
    const column = cache && findSlicedColumn(workbook, cache)
    const values = found === 'reading' ? [] : (found ?? [])
    return {
      workbook,
      slicer,
      values,
      isFiltered: values.some(({ visible }) => !visible),
      isDisabled: !found || (column ? column.sheet.isForbidden('autoFilter') : isPivotForbidden(workbook, cache)),
      isReading: found === 'reading',
    }
  }

  override get isLost(): boolean {
    const { workbook, cache } = this
    return workbook !== undefined && cache !== undefined && isLostCache(workbook, cache)
  }

  layoutOf({ slicer, values }: ShownSlicer): SlicerLayout {
    const layout = layOutSlicer(slicer, this.extX, this.extY, values.length)
    this.ownScroll ??= values.length > 0 ? scrollToButton(layout, slicer.startItem ?? 0) : undefined
    this.ownScroll = this.ownScroll && Math.max(0, Math.min(this.ownScroll, layout.hiddenHeight))
    return layout
  }

  get scroll(): number {
    return this.ownScroll ?? 0
  }

  /** Scrolls the buttons to a position in mm, which is limited to the length of the list. */
  scrollTo(layout: SlicerLayout, scroll: number): void {
    this.ownScroll = Math.max(0, Math.min(scroll, layout.hiddenHeight))
    this.redraw()
  }

  redraw(): void {
    this.isAnnounced = false
    this.invalidate(Stale.Content)
  }

  override press(controller: GraphicObjectsController, place: PressPlace): PointerAnswer | undefined {
    return pressSlicer(controller, this, place)
  }

  override onHovered(point: Point | undefined): void {
    const part = point && partUnder(this, point)
    const { button, icon, bar } = this.hovered ?? {}
    if (part?.button === button && part?.icon === icon && part?.bar === bar) return
    this.hovered = part
    this.redraw()
  }

  /**
   * Creates a slicer for a pasted drawing. If it comes from another workbook, there is nothing to filter, so the
   * drawing is removed again.
   */
  override onPasted(isFromHere: boolean): void {
    const { parent } = this
    const sheet = parent instanceof SheetDrawings ? parent.workbook.sheetsById.get(parent.sheetId) : undefined
    if (sheet && isFromHere && this.copied) return addPastedSlicer(sheet, this, this.copied)
    removeSlicerDrawing(this)
    const { SheetCopyLossError } = c_oZylError.ID
    sheet?.workbook.eventBus.trigger('zyl_onError', SheetCopyLossError, c_oZylError.Level.Ordinary)
  }

  copy(options?: DrawingCopyOptions): SlicerShape {
    const copy = new SlicerShape()
    copyDrawingProps(this, copy, options)
    const { workbook, cache } = this
    const { slicer } = (workbook && findSlicer(workbook, this.props.slicerName)) ?? {}
    copy.copied = slicer && cache ? { slicer, cache } : this.copied
    return copy
  }

  draw(renderer: RendererBase): void {
    drawInPlace(this, renderer, () => {
      const { shown, extX: width, extY: height } = this
      const whole = { x: 0, y: 0, width, height }
      const format = shown && styleFormat(shown.workbook, shown.slicer.style, 'wholeTable')
      const fill = (shown && fillColor(shown.workbook, format?.fill)) ?? 0xffffff
      renderer.setIntegerGrid(true)
      renderer.setBrushColor(...componentsOf(fill), 255)
      renderer.fillRect(0, 0, width, height)
      if (!shown) return
      if (renderer.kind !== 'bounds') this.drawInside(renderer, shown)
      renderer.setTransformMatrix(this.transform)
      renderer.setIntegerGrid(true)
      drawFrame(renderer, shown.workbook, styleBorder(shown.workbook, shown.slicer.style, 'wholeTable'), whole)
      if (!shown.isDisabled || isExportingPicture() || renderer.kind !== 'canvas') return
      renderer.setBrushColor(0, 0, 0, disabledShade)
      renderer.fillRect(0, 0, width, height)
    })
  }

  private drawInside(renderer: RendererBase, shown: ShownSlicer): void {
    const layout = this.layoutOf(shown)
    this.texts.beginDrawing()
    if (layout.hasHeader) drawHeader(renderer, this, shown)
    drawButtons(renderer, this, shown, layout)
    renderer.setTransformMatrix(this.transform)
    const bar = scrollBarOf(layout, this.scroll)
    if (bar) drawScrollBar(renderer, bar, { hovered: this.hovered?.bar, pressed: this.pressedBarPart })
  }
}

/** Whether the slicer has no pivot tables that it can filter, or one of them is protected. */
function isPivotForbidden(workbook: Workbook, cache: Readonly<SlicerCacheInfo> | undefined): boolean {
  const tables = cache ? connectedTables(workbook, cache) : []
  return tables.length === 0 || tables.some(({ sheet }) => sheet.isForbidden('pivotTables'))
}

/** Alpha value of the black overlay on slicers that can't be used. */
const disabledShade = 51

registerObjectClass(SlicerDFH.Drawing, id => new SlicerShape(id))
