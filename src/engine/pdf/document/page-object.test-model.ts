/*
 * Gives tests a minimal page object that paints a rectangle, answers hit tests and logs the calls
 * it receives. Each instance enters the shared object registry when it is constructed, and the
 * class number ties it to a factory that builds one from an id alone.
 */
import { ObjectLock } from '../../common/base/co-editing/object-lock'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import { objectRegistry } from '../../common/base/object-registry'
import { millimetresPerPoint } from '../../common/base/constants/units'
import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { PointRect } from '../module/rendering-module'
import type { PdfPageObject } from './page-object'
import type { CPdfPage } from './pdf-page'
import { pageObjectLists } from './pdf-page'

const classNumber = 15901

/** A red rectangle on a page. */
export class RedMark implements PdfPageObject {
  readonly classNumber = classNumber
  readonly layer = 'annotations'
  readonly id: string
  page: CPdfPage | undefined = undefined
  readonly bounds: PointRect
  readonly lock = new ObjectLock()
  /** Names of the calls that the object has received, in order. */
  readonly heard: string[] = []

  constructor(bounds: PointRect = { left: 0, top: 0, right: 0, bottom: 0 }, id = objectRegistry.newId()) {
    this.id = id
    this.bounds = bounds
    objectRegistry.register(this)
  }

  draw(renderer: RendererBase): void {
    const { left, top, right, bottom } = this.bounds
    renderer.setBrushColor(255, 0, 0, 255)
    // Bounds are in points but the renderer expects mm, so a width of 72 points is painted as 25.4
    // mm.
    const [x, y, width, height] = [left, top, right - left, bottom - top].map(length => length * millimetresPerPoint)
    renderer.fillRect(x!, y!, width!, height!)
  }

  hitTest({ x, y }: Point): boolean {
    const { left, top, right, bottom } = this.bounds
    return x >= left && x <= right && y >= top && y <= bottom
  }

  press = () => void this.heard.push('press')
  release = (_point: Point, isInside: boolean) => void this.heard.push(isInside ? 'release' : 'release outside')
  activate = () => void this.heard.push('activate')
  deactivate = () => void this.heard.push('deactivate')

  remove(): void {
    const { page } = this
    // Goes through the list of the page, which also maintains `page`. On no page, there is nothing
    // to do.
    if (page) pageObjectLists.annotations.remove(page, page.objects.annotations.indexOf(this))
  }

  writeRecord(): void {}
  readRecord(): void {}
}

// The factory gets no bounds and `readRecord` restores none, so such an object has no area and is
// hit only at 0, 0.
registerObjectClass(classNumber, id => new RedMark(undefined, id))
