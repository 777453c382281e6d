import { drawColumn } from '../../../word/blocks/container-drawing'
import { isTextEmpty } from '../../../word/blocks/text-queries'
import type { Bounds } from '../../../word/text/layout/layout-records'
import { PlaceholderType } from '../../base/constants/drawing-codes'
import { onResetEngine } from '../../base/reset-engine'
import { isExportingPicture } from '../../graphics/drawing-picture'
import { Matrix2D } from '../../graphics/matrix-2d'
import type { RendererBase } from '../../graphics/renderer-base'
import { isNormalRotation } from '../format/rotation'
import type { Shape } from '../objects/shape/shape'
import { getBodyProps } from './body-props'
import { shadeFormBox } from './form-box'
import type { LaidOutText } from './laid-out-text'

let hidesPrompts = false
onResetEngine(() => (hidesPrompts = false))

/** Hides the prompts of all empty placeholders, or shows them again. */
export function hidePrompts(hides: boolean): void {
  hidesPrompts = hides
}

const { chart, media, clipArt, obj } = PlaceholderType
const alwaysPrompting: ReadonlySet<unknown> = new Set([chart, media])
const neverPrompting: ReadonlySet<unknown> = new Set([clipArt, obj])

/** Whether a placeholder, or a shape of a diagram, shows a prompt for its content. */
export function showsPrompt({ props, textContent: text, textBody }: Shape): boolean {
  const { ph } = props.nonVisual.nvPr
  // Diagrams have prompts for the text of their empty points.
  if (props.modelId !== undefined && textBody?.prompt) return !text || isTextEmpty(text)
  if (!ph || neverPrompting.has(ph.type)) return false
  return alwaysPrompting.has(ph.type) || !text || isTextEmpty(text)
}

export function isTextTarget(shape: Shape): boolean {
  return shape.parent?.isTextTarget?.(shape) ?? false
}

/**
 * Whether a drawing is shown as it is being edited, not as in thumbnails, saved files, prints and exported pictures.
 */
const isForEditing = ({ purpose, kind }: RendererBase): boolean =>
  !purpose.isThumbnail && kind !== 'commandStream' && !isExportingPicture()

/** Returns the prompt to draw, or undefined. Prompts are only shown for editing, and not in read-only mode. */
function promptOf(shape: Shape, renderer: RendererBase): LaidOutText | undefined {
  const { textContent: text, shownPrompt, document } = shape
  const isHelpful = !hidesPrompts && !document?.isRestricted && isForEditing(renderer)
  const isEmpty = !text || isTextEmpty(text)
  return shownPrompt && isEmpty && isHelpful && showsPrompt(shape) ? shownPrompt : undefined
}

/** Draws the text of a shape or its prompt. `shows` limits this to some paragraphs, given by their index. */
export function drawTextBody(shape: Shape, renderer: RendererBase, shows?: (paragraph: number) => boolean): void {
  const shown = promptOf(shape, renderer) ?? shape.shownText
  if (!shown) return
  const isTarget = isForEditing(renderer) && isTextTarget(shape)
  shadeFormBox(shape, shown.text, renderer)
  if (shown.warp && !isTarget) {
    shown.warp.draw(renderer)
    return
  }
  // While the text is edited, all of it is visible.
  const clip = isTarget ? undefined : shown.clip
  if (clip) {
    renderer.saveState()
    applyTextClip(shape, renderer, clip)
  }
  renderer.setIntegerGrid(true)
  const { text } = shown
  const { texts } = text.document?.floats ?? {}
  texts?.drawInBox(text, 'behind', renderer)
  for (const column of text.columns.keys()) drawColumn(text, column, renderer, shows)
  texts?.drawInBox(text, 'front', renderer)
  if (clip) renderer.restoreState()
}

function applyTextClip(shape: Shape, renderer: RendererBase, clip: Bounds): void {
  renderer.setTransformMatrix(getBodyProps(shape).upright ? uprightTransform(shape) : shape.transform)
  renderer.addClipRect(clip.left, clip.top, clip.right - clip.left, clip.bottom - clip.top)
}

/**
 * Returns the transform of the shape's box without its rotation, or with a rotation by 90° if the shape is turned on
 * its side.
 */
function uprightTransform({ transform, extX, extY, rot }: Shape): Matrix2D {
  const x = transform.mapX(extX / 2, extY / 2)
  const y = transform.mapY(extX / 2, extY / 2)
  const matrix = new Matrix2D().translate(-extX / 2, -extY / 2)
  if (!isNormalRotation(rot)) matrix.rotate(Math.PI / 2)
  return matrix.translate(x, y)
}
