/*
 * Checks how a drawn picture of a page is reused at other page sizes, with simple objects in place
 * of browser elements. Only the `transform` of the layers is compared, so nothing has to be
 * painted.
 */
import { beforeEach, expect, test } from 'vitest'
import { platform } from '../base/platform'
import { PagePictures, type PlacedPage } from './page-pictures'
import { ShownPage } from './page-records'

/** Element of a page, as far as pictures need it. */
class TestElement {
  readonly style = { cssText: '', transform: '' }
  readonly ownerDocument = { createElement: () => new TestElement() }
  readonly children = new Set<TestElement>()
  parentNode: TestElement | undefined = undefined

  append(child: TestElement): void {
    this.children.add(child)
    child.parentNode = this
  }

  remove(): void {
    this.parentNode?.children.delete(this)
    this.parentNode = undefined
  }

  getContext(): null {
    return null
  }
}

beforeEach(() => {
  platform.createCanvas = (width, height) =>
    Object.assign(new TestElement(), { width, height }) as unknown as HTMLCanvasElement
})

test('until a page is drawn again, its old picture is stretched after zooming, but not after turning the paper', () => {
  const container = new TestElement()
  const pictures = new PagePictures(container as unknown as HTMLElement, { drawPage() {}, pageFailed() {} })
  pictures.setView(400, 400)
  const shown = (width: number, height: number) => {
    const page: PlacedPage = { page: new ShownPage(0), rect: { x: 0, y: 0, width, height } }
    pictures.show([page])
    // Reads the transforms at once, before a later call can change them.
    return {
      page,
      layers: [...container.children].flatMap(sheet => [...sheet.children]).map(({ style }) => style.transform),
    }
  }
  // On phones, rounding changes the sizes by several pixels.
  pictures.update([shown(594, 843).page], 1)
  // No `update` runs between these sizes. Width and height need their own factors: the factor of
  // the width would give a height of about 3363, not 3351. The last size expects the picture back,
  // so turning the paper must not discard it.
  expect([shown(594, 843), shown(2370, 3351), shown(843, 594), shown(594, 843)].map(({ layers }) => layers)).toEqual([
    [''],
    [` scale(${2370 / 594}, ${3351 / 843})`],
    [],
    [''],
  ])
})
