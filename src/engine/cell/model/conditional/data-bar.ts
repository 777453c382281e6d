import { bool, enumeration, int32, list, nested } from '../../../common/base/records/records'
import { variant } from '../../../common/drawing/format/field-kinds'
import { cellColor, RgbColor } from '../../format/cell-colors'
import { c_oZylCfvoType, CondFormatType } from '../../format/format-names'
import { CondValueObject } from './cond-value-object'
import { mergeMissing } from './merge-missing'

/** Position of the axis where the bars of negative and positive numbers meet. */
export const DataBarAxisPosition = { automatic: 0, middle: 1, none: 2 } as const
export type DataBarAxisPosition = (typeof DataBarAxisPosition)[keyof typeof DataBarAxisPosition]

/** Direction of the bars. `context` means the direction of the sheet. */
export const DataBarDirection = { context: 0, leftToRight: 1, rightToLeft: 2 } as const
export type DataBarDirection = (typeof DataBarDirection)[keyof typeof DataBarDirection]

/** Shows the size of the number in a cell as a bar behind it. */
export class CondDataBar extends variant(CondFormatType.dataBar, {
  /** Length of the longest bar, in percent of the cell's width. */
  maxLength: int32.default(90),
  /** Length of the shortest bar, in percent of the cell's width. */
  minLength: int32.default(10),
  showValue: bool.default(true),
  axisPosition: enumeration(DataBarAxisPosition, int32).default(DataBarAxisPosition.automatic),
  gradient: bool.default(true),
  direction: enumeration(DataBarDirection, int32).default(DataBarDirection.context),
  negativeBarColorSameAsPositive: bool.default(false),
  negativeBarBorderColorSameAsPositive: bool.default(true),
  /** Thresholds for the shortest and the longest bar. */
  valueObjects: list(nested(CondValueObject)),
  color: cellColor,
  negativeColor: cellColor,
  borderColor: cellColor,
  negativeBorderColor: cellColor,
  axisColor: cellColor,
}) {
  override merge(other: this): this {
    return mergeMissing(CondDataBar, this, other)
  }

  /**
   * Applies the colours and settings of an entry in `dataBarPresets`, and adds automatic thresholds. Does nothing if
   * there is no such entry.
   */
  applyPreset(index: number): void {
    const preset = dataBarPresets[index]
    if (!preset) return
    const [axis, border, bar, gradient, negativeBorder, negativeBar] = preset
    const colorOf = (rgb: number | undefined) => (rgb === undefined ? undefined : new RgbColor({ rgb }))
    Object.assign(this, {
      axisColor: colorOf(axis),
      borderColor: colorOf(border),
      color: colorOf(bar),
      gradient,
      negativeBorderColor: colorOf(negativeBorder),
      negativeColor: colorOf(negativeBar),
      axisPosition: DataBarAxisPosition.automatic,
      direction: DataBarDirection.context,
      maxLength: 100,
      minLength: 0,
      negativeBarColorSameAsPositive: false,
      negativeBarBorderColorSameAsPositive: false,
      showValue: true,
    })
    const { autoMin, autoMax } = c_oZylCfvoType
    this.valueObjects = [
      ...(this.valueObjects ?? []),
      new CondValueObject({ type: autoMin }),
      new CondValueObject({ type: autoMax }),
    ]
  }
}

type DataBarPreset = readonly [
  axis: number,
  border: number | undefined,
  bar: number,
  gradient: boolean,
  negativeBorder: number | undefined,
  negativeBar: number,
]

export const negativeBarColor = 0xff0000
const barColors = [0x638ec6, 0x63c384, 0xff555a, 0xffb628, 0x008aef, 0xd6007b]

/** Preset data bars: each colour as a gradient with a border, then each colour as a solid bar. */
export const dataBarPresets: readonly DataBarPreset[] = [
  ...barColors.map((color): DataBarPreset => [0, color, color, true, negativeBarColor, negativeBarColor]),
  ...barColors.map((color): DataBarPreset => [0, undefined, color, false, undefined, negativeBarColor]),
]
