/*
 * Converts chart titles and legends to JSON and back, by pairing the format of their properties
 * with a function that creates the object from them.
 */
import { enumeration, list, type Kind } from '../../base/records/records'
import { LegendPosition, SideAlignment } from '../../charts/model/chart-codes'
import { CChartLegend, CChartLegendProps } from '../../charts/model/parts/legend'
import { CLegendEntry } from '../../charts/model/parts/records'
import { CChartTitle, CChartTitleProps } from '../../charts/model/parts/title'
import { jsonObject } from '../json-forms'
import { operations } from '../operations'
import { spPr } from '../shape-properties'
import { labelText, manualLayout, partOf, txPr } from './chart-forms'

/**
 * Shared by the title and the legend, so a change here affects the JSON of both.
 */
const align = enumeration(SideAlignment)

export const title: Kind<CChartTitle> = partOf(
  props => new CChartTitle(props),
  jsonObject(CChartTitleProps, { layout: manualLayout, overlay: 'overlay', spPr, tx: labelText, txPr, align }),
)

/**
 * The entries of the legend carry text properties of their own, apart from the txPr of the whole
 * legend.
 */
export const legend: Kind<CChartLegend> = partOf(
  props => new CChartLegend(props),
  jsonObject(CChartLegendProps, {
    legendPos: enumeration(LegendPosition),
    layout: manualLayout,
    legendEntry: list(jsonObject(CLegendEntry, { txPr })),
    overlay: 'overlay',
    spPr,
    txPr,
    align,
  }),
)

export const [writeLegend, readLegend] = operations(legend)
