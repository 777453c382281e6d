import { translate } from '../../base/translate'
import { BuiltInUnit } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import { formatCodeOf, formatNumber } from '../model/labels/point-texts'
import type { ValueScale } from './axis-grid'
import { AxisLabels } from './axis-labels'
import type { AxisTraits } from './axis-traits'
import type { ChartTexts } from './chart-texts'

/** Number by which the values of an axis are divided, and its name. */
const units: { readonly [Unit in BuiltInUnit]?: readonly [size: number, name: string] } = {
  [BuiltInUnit.hundreds]: [1e2, 'Hundreds'],
  [BuiltInUnit.thousands]: [1e3, 'Thousands'],
  [BuiltInUnit.tenThousands]: [1e4, '10,000'],
  [BuiltInUnit.hundredThousands]: [1e5, '100,000'],
  [BuiltInUnit.millions]: [1e6, 'Millions'],
  [BuiltInUnit.tenMillions]: [1e7, '10,000,000'],
  [BuiltInUnit.hundredMillions]: [1e8, '100,000,000'],
  [BuiltInUnit.billions]: [1e9, 'Billions'],
  [BuiltInUnit.trillions]: [1e12, 'Trillions'],
}

/** Returns the number by which values are divided before they are shown. Includes its name if the axis shows it. */
function displayUnit({ props }: AxisTraits): { readonly size: number; readonly name?: string } {
  const { builtInUnit, custUnit, dispUnitsLbl } = props.dispUnits ?? {}
  const [size, name] = units[builtInUnit ?? BuiltInUnit.none] ?? [custUnit || 1, String(custUnit ?? '')]
  return dispUnitsLbl && !dispUnitsLbl.props.delete ? { size, name: translate(name) } : { size }
}

/** Returns the texts for the marks of a value axis. `ofCells` is the number format of the cells with the values. */
export function getValueTexts(
  chart: CChartDrawing,
  traits: AxisTraits,
  values: readonly number[],
  ofCells: string | undefined,
): readonly string[] {
  const code = formatCodeOf(traits.props.numFmt, ofCells)
  const { size } = displayUnit(traits)
  return values.map(value => formatNumber(value / size, code, chart))
}

/**
 * Creates the labels of a value axis. Labels that would overlap are left out, which happens on logarithmic axes and
 * with steps that the user has set.
 */
export function createValueLabels(
  chart: CChartDrawing,
  texts: ChartTexts,
  traits: AxisTraits,
  scale: ValueScale,
  ofCells: string | undefined,
  length: number,
): AxisLabels {
  const { isHorizontal, props } = traits
  const { txPr } = props
  const all = getValueTexts(chart, traits, scale.values, ofCells)
  const sizes = all.map(text => texts.measure(text, txPr))
  let end = -Infinity
  const labels = all.flatMap((text, index) => {
    const { width = 0, height = 0 } = sizes[index] ?? {}
    const share = scale.marks[index] ?? NaN
    const half = isHorizontal ? width / 2 : height / 2
    if (share * length - half < end) return []
    end = share * length + half
    return { share, text }
  })
  return new AxisLabels(texts, labels, isHorizontal, { txPr, unitName: displayUnit(traits).name })
}
