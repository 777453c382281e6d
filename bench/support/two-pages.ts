import type { ViewPort } from '../../src/engine/common/page/view-port'

/** A view that shows two pages and draws nothing. */
export const viewPort: ViewPort = {
  pixelSize: 0.1,
  visiblePages: { first: 0, last: 1 },
  pageChanged() {},
  setCaret() {},
  clearSelection() {},
  addSelectionRect() {},
  setComposedText() {},
  scrollTo() {},
  toScreen: ({ x, y }) => ({ x, y }),
  toPage: ({ x, y }) => ({ x, y, page: 0 }),
}
