import { Matrix2D } from '../../../engine/common/graphics/matrix-2d'
import type { ViewPort } from '../../../engine/common/page/view-port'
import type { PageRect } from '../../../engine/word/text/block-element'
import { element } from './text-page'

/** Moves a box to a place in mm. `scale` is the number of pixels in a mm. If the width is 0, the box keeps its own. */
export function placeBox(
  box: HTMLElement,
  { x, y, width, height }: Omit<PageRect, 'page'>,
  scale: number,
  transform?: Readonly<Matrix2D>,
): void {
  const { a, b, c, d, e, f } = transform ?? new Matrix2D()
  box.style.transform = `matrix(${a},${b},${c},${d},${e * scale},${f * scale}) translate(${x * scale}px,${y * scale}px)`
  box.style.height = `${height * scale}px`
  if (width > 0) box.style.width = `${width * scale}px`
}

/**
 * Returns a view port that shows the caret, selection and composed text as elements of the page, for one sheet without
 * rulers.
 */
export function sheetViewPort(pixelsPerMm: () => number, conversions: Pick<ViewPort, 'toScreen' | 'toPage'>): ViewPort {
  const addBox = (holder: HTMLElement, rect: PageRect, transform?: Readonly<Matrix2D>): void => {
    const box = document.createElement('div')
    placeBox(box, rect, pixelsPerMm(), transform)
    holder.append(box)
  }
  return {
    ...conversions,
    get pixelSize() {
      return 1 / (pixelsPerMm() * devicePixelRatio)
    },
    pageChanged() {},
    setCaret(caret, transform) {
      element('caret').hidden = caret === undefined
      if (caret) placeBox(element('caret'), caret, pixelsPerMm(), transform)
    },
    clearSelection: () => element('selection').replaceChildren(),
    addSelectionRect: (rect, transform) => addBox(element('selection'), rect, transform),
    setComposedText(rects, transform) {
      element('composed').replaceChildren()
      for (const rect of rects) addBox(element('composed'), rect, transform)
    },
    scrollTo() {},
  }
}
