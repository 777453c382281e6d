/** Everything that paints charts. Whoever shows some imports this. */
import { registerChartRenderer } from '../model/chart-renderer'
import { CChartRenderer } from '../layout/chart-renderer'
import './area-painter'
import './bar-painter'
import './bubble-painter'
import './doughnut-painter'
import './line-painter'
import './pie-painter'
import './radar-painter'
import './scatter-painter'
import './stock-painter'
import './trendlines/trendline-painter'
import './space/bars-in-space'
import './space/lines-in-space'
import './space/pie-in-space'

// The imports above run first, so painters such as `CAreaPainter` are already registered when this
// line runs. The factory makes a new renderer on each call.
registerChartRenderer(() => new CChartRenderer())
