import { onResetEngine } from '../base/reset-engine'
import type { RendererBase } from '../graphics/renderer-base'

/** Draws additional content on every page, such as a stamp, which is not part of the document. */
interface PageDecorations {
  /** Called before pages are printed. */
  start(): void
  draw(page: number, graphics: RendererBase): void
  end(): void
  /** Called when the zoom of the pages has changed. `factor` is 1 for 100 %. */
  zoom(factor: number): void
}

const none: PageDecorations = { start() {}, draw() {}, end() {}, zoom() {} }

/** Current decorations. They draw nothing until others are registered. */
export let pageDecorations: PageDecorations = none

function registerPageDecorations(decorations: PageDecorations): void {
  pageDecorations = decorations
}

onResetEngine(() => registerPageDecorations(none))
