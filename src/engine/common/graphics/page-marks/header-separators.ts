import { platform } from '../../base/platform'
import { translate } from '../../base/translate'
import { CanvasGraphics } from '../canvas-graphics'
import { editorSkin } from '../editor-skin'
import { fillPixelLine } from '../canvas-lines'
import { pixelAt } from '../canvas-paths'
import type { LockMarkKind, RendererBase } from '../renderer-base'

/** Information for the label of a header or footer. */
export interface SeparatorInfo {
  readonly side: 'header' | 'footer'
  /** Lock on the headers and footers. "other" means that another user is editing them. */
  readonly lock: LockMarkKind
  /** Section index, starting at 0, or undefined if there is only one section. */
  readonly section: number | undefined
  /** Kind of page that the header or footer belongs to, or undefined if all pages have the same one. */
  readonly page: 'first' | 'even' | 'odd' | undefined
  /** Whether the header or footer is the same as in the previous section. */
  readonly isSameAsPrevious: boolean
}

const pageTexts = { first: 'First Page ', even: 'Even Page ', odd: 'Odd Page ' } as const
const lockedColor = 'rgb(238, 53, 37)'
/** Font of labels. Its size in points corresponds to 9 pixels at zoom 1. */
const label = { fontName: 'Courier New', fontSize: (9 * 72) / 96 } as const
/** Distance of labels from the edge of the page, in mm. */
const labelPlace = 2

export function separatorLabel({ side, section, page }: SeparatorInfo): string {
  const name = translate(side === 'header' ? 'Header' : 'Footer')
  const ofSection = section === undefined ? '' : `${translate(' -Section ')}${section + 1}-`
  return `${page ? translate(pageTexts[page]) : ''}${name}${ofSection}`
}

/**
 * Draws a dashed line with labels between the text and a header or footer that is being edited. `y` is in mm. Does
 * nothing if the renderer doesn't draw on a canvas.
 */
export function drawHeaderSeparator(renderer: RendererBase, y: number, info: SeparatorInfo): void {
  if (!(renderer instanceof CanvasGraphics)) return
  const { context, size, fullTransform } = renderer
  const { pixelRatio } = platform.screen
  const isLocked = info.lock === 'other'
  const dashes = (isLocked ? [2, 1] : [6, 3]).map(length => Math.trunc(length * pixelRatio))
  const thickness = Math.max(1, Math.round(pixelRatio))
  const start = { x: pixelAt(fullTransform.mapX(0, y)), y: pixelAt(fullTransform.mapY(0, y)) }
  renderer.withIntegerGrid(true, () => {
    context.save()
    context.globalAlpha = 1
    context.fillStyle = isLocked ? lockedColor : editorSkin.colors['label-border']
    fillPixelLine(context, { ...start, length: size.width, thickness, isVertical: false }, dashes)
    context.restore()
  })
  const below = info.side === 'header'
  renderer.drawLabelBox({ ...label, text: separatorLabel(info), x: labelPlace, y, below, fromRight: false })
  if (!info.isSameAsPrevious) return
  renderer.drawLabelBox({ ...label, text: translate('Same as Previous'), x: labelPlace, y, below, fromRight: true })
}
