/** Everything that paints charts. Whoever shows some imports this. */
import { registerChartRenderer } from '../model/chart-renderer'
import { CChartRenderer } from '../layout/chart-renderer'
import './bar-painter'

registerChartRenderer(() => new CChartRenderer())
