import { ChartKind } from '../layout/chart-metrics'
import { registerChartPainter } from './chart-painter'
import { CLinePainter } from './line-painter'

/** Prices: lines from the lowest to the highest, and boxes from the opening to the closing one. Series can have lines of their own. */
export class CStockPainter extends CLinePainter {}

registerChartPainter(ChartKind.Stock, (plot, renderer) => new CStockPainter(plot, renderer))
