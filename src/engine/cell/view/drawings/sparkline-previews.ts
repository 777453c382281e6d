import { platform } from '../../../common/base/platform'
import type { SparklineGroup, SparklineType } from '../../model/sparklines/sparkline-group'
import {
  findSparklineStyle,
  previewValues,
  sparklineStyles,
  withSparklineStyle,
} from '../../model/sparklines/sparkline-styles'
import type { BookView } from '../book/book-view'
import { ContextUnit, DrawingContext } from '../text/drawing-context'
import { SparklineView } from './sparkline-view'

/** Side length of a preview, in layout pixels. */
const size = 50
const white = 0xffffff

/**
 * Addresses of pictures, one for each style, followed by the index of the group's style, or -1 if it has its own
 * colours.
 */
type SparklineStylePreviews = readonly [...images: string[], current: number]

/** Returns previews of a group in each style of the gallery, shown as sparklines of the given type. */
export function sparklineStylePreviews(
  { defaultFont: font, workbook }: Pick<BookView, 'defaultFont' | 'workbook'>,
  group: Readonly<SparklineGroup>,
  type: SparklineType | undefined = group.type,
): SparklineStylePreviews {
  const shown = Object.assign(group.copy(), { type })
  const side = Math.round(size * platform.screen.pixelRatio)
  const canvas = platform.createCanvas(side, side)
  const context = new DrawingContext({ canvas, units: ContextUnit.Pixels, font })
  const images = sparklineStyles.map((_, index) => {
    const view = new SparklineView(withSparklineStyle(shown, index), previewValues(shown), workbook.theme)
    context.setFillColor(white)
    context.fillRect(0, 0, side, side)
    if (view.layout(0, 0, side, side, 1 / context.millimetresPerPixelX)) view.draw(context)
    return canvas.toDataURL('image/png')
  })
  return [...images, findSparklineStyle(group)]
}
