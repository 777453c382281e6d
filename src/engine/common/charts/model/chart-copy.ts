import { mappingOfParents } from '../../drawing/format/colors'
import { CDrawingTheme } from '../../drawing/format/theme'
import { copyDrawingProps, type DrawingCopyOptions } from '../../drawing/objects/copy-options'
import type { CChartDrawing } from './chart-drawing'
import type { CUserShape } from './chart-space'
import { CChartExternalData } from './parts/records'

/**
 * Copies the content of a chart into the new chart `target`, and returns `target`. The external data is not copied,
 * except for the setting whether it is updated. With `bakeFormatting` and without `followsTheme`, the copy also
 * contains the theme, so that its colours and fonts stay the same in another document.
 */
export function copyChartInto(
  source: CChartDrawing,
  target: CChartDrawing,
  options?: DrawingCopyOptions,
): CChartDrawing {
  copyDrawingProps(source, target, options)
  const space = source.chartSpace.copy()
  const { chart, externalData, themeOverride, workbookData, userShapes } = space
  space.chart = chart?.copy()
  space.externalData = externalData && new CChartExternalData({ autoUpdate: externalData.autoUpdate })
  space.workbookData = workbookData?.slice()
  space.userShapes = userShapes?.map(shape => copyUserShape(shape, options))
  const { colorContext: context } = source
  const hasOwnTheme = options?.bakeFormatting === true && !options.followsTheme
  const theme = hasOwnTheme ? context.theme : themeOverride
  if (theme instanceof CDrawingTheme) space.themeOverride = new CDrawingTheme(theme.props)
  if (hasOwnTheme) space.clrMapOvr = context.mapping ?? mappingOfParents(context)
  target.putSpace(space.share())
  return target
}

function copyUserShape(shape: Readonly<CUserShape>, options: DrawingCopyOptions | undefined): CUserShape {
  const copy = shape.copy()
  copy.object = shape.object?.copy(options)
  return copy
}
