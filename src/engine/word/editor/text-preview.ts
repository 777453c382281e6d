/*
 * Lays out elements in a container of their own and draws its first page on a new canvas. The
 * caller's callback gets that container and creates the elements for it, while registration,
 * history and tracked revisions are switched off around the work. Layout has to come before
 * drawing.
 */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { platform, sizeCanvas } from '../../common/base/platform'
import { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import { CBlockContainer } from '../blocks/block-container'
import { drawPage } from '../blocks/container-drawing'
import { recalculateContainer } from '../blocks/container-layout'
import type { ContainerOwner } from '../blocks/container-owner'
import type { Document } from '../document/document'
import type { BlockElement } from '../text/block-element'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'

interface PreviewSize {
  /** Width of the canvas, in layout pixels. */
  readonly width: number
  readonly widthMm: number
  readonly heightMm: number
  /** Space around the text, in mm. */
  readonly margin: number
}

/** Draws elements as they would appear in the document. The elements are not added to it, and are not kept. */
export function drawTextPreview(
  { surroundings }: Pick<Document, 'surroundings'>,
  { width, widthMm, heightMm, margin }: PreviewSize,
  createElements: (container: CBlockContainer) => readonly BlockElement[],
): HTMLCanvasElement {
  const canvas = platform.createCanvas(0, 0)
  // The height follows the proportions of the page: 300 pixels for 210 by 297 mm give a height of
  // about 424.
  sizeCanvas(canvas, width, (width * heightMm) / widthMm)
  const context = canvas.getContext('2d')
  const owner: ContainerOwner = { id: '', containerKind: 'comment', surroundings, onContentChanged() {} }
  objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      // The frame reaches down to twice the page height, so longer text still has room in it, and
      // the canvas edge cuts off what lies below.
      const frame = { x: margin, y: margin, xLimit: widthMm - margin, yLimit: heightMm * 2 }
      const container = new CBlockContainer(owner, { frame })
      container.putIn(
        0,
        runWithoutTrackedRevisions(() => createElements(container)),
      )
      recalculateContainer(container)
      const size = { width: canvas.width, height: canvas.height, widthMm, heightMm }
      // Without a 2D context the canvas is returned blank.
      if (context) drawPage(container, 0, new CanvasGraphics(context, size))
    }),
  )
  return canvas
}
