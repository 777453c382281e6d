/** Fill and border of the frame of a selected chart. */
import { c_oZylFill, c_oZylStrokeType } from '../../../../../../engine/common/base/constants/drawing-codes'
import { millimetresPerPoint } from '../../../../../../engine/common/base/constants/units'
import {
  zyl_CFillSolid,
  zyl_CImgProperty,
  zyl_CShapeFill,
  zyl_CShapeProperty,
} from '../../../../../../engine/common/drawing/control/interface-records'
import { zyl_CStroke } from '../../../../../../engine/common/drawing/format/stroke-conversion'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { ThemeColor, type ThemeColorEntry } from '../../../../common/mobile/utils/theme-color'
import { spreadsheetOf } from '../../controller/spreadsheet'
import { storeChartSettings } from '../../stores/chart-settings'
import { storeFocusObjects } from '../../stores/focus-objects'

/** In mm. */
const thinnestLine = 0.01
/**
 * Used by `onBorderSize` when the store has no colour that a line could take.
 */
const black: ThemeColorEntry = { color: '000000', effectId: 29, effectValue: 29 }

/**
 * Turns the choices for the frame into calls to the editor. Each change fills a new record with
 * just the fill or just the stroke, and `apply` wraps and sends it. The class keeps no state of
 * its own besides the services: the present line comes from `storeFocusObjects` and the present
 * colour from `storeChartSettings`.
 */
export class EditChartController {
  private readonly services: Pick<ApplicationServices, 'editorApi'>

  constructor(services: Pick<ApplicationServices, 'editorApi'>) {
    this.services = services
  }

  /** "transparent" for none. */
  onFillColor(color: ThemeColorEntry | string): void {
    const fill = new zyl_CShapeFill()
    if (color === 'transparent') {
      fill.put_type(c_oZylFill.FILL_TYPE_NOFILL)
    } else {
      const solid = new zyl_CFillSolid()
      solid.put_color(ThemeColor.getRgbColor(color))
      fill.put_type(c_oZylFill.FILL_TYPE_SOLID)
      fill.put_fill(solid)
    }
    const shape = new zyl_CShapeProperty()
    shape.put_fill(fill)
    this.apply(shape)
  }

  /** A frame without a line stays as it is. */
  onBorderColor(color: ThemeColorEntry | string): void {
    const present = storeFocusObjects.shapeObject?.get_ShapeProperties()?.get_stroke()
    // Also returns when no shape is in focus, since the type is then undefined.
    if (present?.get_type() !== c_oZylStrokeType.STROKE_COLOR) return
    // A missing width counts as 0, which falls below `thinnestLine` and is sent as no line.
    const width = present.get_width() ?? 0
    // The stroke is built anew, so the present width and dash are carried over to go with the new
    // colour.
    this.applyLine(width < thinnestLine ? undefined : { color, width, dash: present.zyl_getPrstDash() })
  }

  /**
   * Takes points, while the stroke is in mm: 1 point becomes about 0.353 mm. A size of 0 removes
   * the line.
   */
  onBorderSize(points: number): void {
    const { borderColor } = storeChartSettings
    const chosen = ThemeColor.colorValue2EffectId(borderColor)
    // A frame without a line has no colour to keep, so giving it a width draws it in black.
    const color = borderColor === 'transparent' || chosen === undefined ? black : chosen
    this.applyLine(points < thinnestLine ? undefined : { color, width: points * millimetresPerPoint, dash: undefined })
    storeChartSettings.initBorderColor(storeFocusObjects.shapeObject?.get_ShapeProperties())
  }

  /**
   * Sends a stroke with the given line, its width in mm, or one of type none if `line` is
   * undefined. An undefined dash isn't put on the stroke at all.
   */
  private applyLine(
    line: { color: ThemeColorEntry | string; width: number; dash: number | undefined } | undefined,
  ): void {
    const stroke = new zyl_CStroke()
    stroke.put_type(line ? c_oZylStrokeType.STROKE_COLOR : c_oZylStrokeType.STROKE_NONE)
    if (line) {
      stroke.put_color(ThemeColor.getRgbColor(line.color))
      stroke.put_width(line.width)
      if (line.dash !== undefined) stroke.zyl_putPrstDash(line.dash)
    }
    const shape = new zyl_CShapeProperty()
    shape.put_stroke(stroke)
    this.apply(shape)
  }

  /**
   * Last step of both fill and stroke changes. Without an editor the change is dropped.
   */
  private apply(shape: zyl_CShapeProperty): void {
    const properties = new zyl_CImgProperty()
    properties.put_ShapeProperties(shape)
    spreadsheetOf(this.services)?.zyl_setGraphicObjectProps(properties)
  }
}
