import { onResetEngine } from '../base/reset-engine'
import type { RendererBase } from '../graphics/renderer-base'

/** Draws something of its own on every page, such as a stamp; the document knows nothing of it. */
interface PageDecorations {
  /** Pages are going to be printed. */
  start(): void
  draw(page: number, graphics: RendererBase): void
  end(): void
  /** The pages are shown at another zoom from now on, 1 for 100 %. */
  zoom(factor: number): void
}

const none: PageDecorations = { start() {}, draw() {}, end() {}, zoom() {} }

/** Does nothing until somebody registers one. */
export let pageDecorations: PageDecorations = none

function registerPageDecorations(decorations: PageDecorations): void {
  pageDecorations = decorations
}

onResetEngine(() => registerPageDecorations(none))
