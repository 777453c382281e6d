/*
 * Chooses the text of an untouched title: the referenced cell comes first, then the name of a
 * chart's only series, then a translated placeholder that depends on the title's parent.
 */
import { translate } from '../../../base/translate'
import { seriesOf } from '../chart-walks'
import { ChartAxis } from '../parts/axes'
import { CChartModel } from '../parts/chart-model'
import { CExtendedAxis } from '../parts/extended-parts'
import type { CChartTitle } from '../parts/title'

/** Returns the text of a title in which the user hasn't typed anything. */
export function getDefaultText({ parent, props }: CChartTitle): string {
  const ofCell = props.tx?.strRef?.text
  if (ofCell) return ofCell
  if (parent instanceof CChartModel) {
    const { plotArea } = parent
    const [series, ...others] = seriesOf(plotArea)
    const { plotAreaRegion } = plotArea?.props ?? {}
    const name = plotAreaRegion ? plotAreaRegion.series[0]?.props.tx?.text : series?.props.tx?.text
    const isOnlyOne = plotAreaRegion ? plotAreaRegion.series.length === 1 : others.length === 0
    // A single series "Sales" gives "Sales". Two series, none, or one with an empty name give the
    // placeholder.
    return (isOnlyOne && name) || translate('Diagram Title')
  }
  if (parent instanceof ChartAxis) return translate(parent.isHorizontal ? 'X Axis' : 'Y Axis')
  if (parent instanceof CExtendedAxis) return translate(parent.props.catScaling ? 'X Axis' : 'Y Axis')
  return translate('Axis Title')
}
