import { makeAutoObservable } from 'mobx'
import { c_oZylStrokeType } from '../../../../../engine/common/base/constants/drawing-codes'
import type { zyl_CShapeProperty } from '../../../../../engine/common/drawing/control/interface-records'
import { type ColorValue, ThemeColor } from '../../../common/mobile/utils/theme-color'

/** The frame of the selected chart, as its pages show it. */
class ChartSettingsStore {
  borderColor: ColorValue = 'transparent'

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  /** Takes the colour from the chart; a frame without a line has none. */
  initBorderColor(properties: zyl_CShapeProperty | undefined): void {
    const stroke = properties?.get_stroke()
    const color = stroke?.get_type() === c_oZylStrokeType.STROKE_COLOR ? stroke.get_color() : undefined
    this.borderColor = color ? ThemeColor.getPaletteValue(color) : 'transparent'
  }
}

export const storeChartSettings = new ChartSettingsStore()
