import type { ViewerApp } from './viewer-app'

/** Part of the page area above which a picture counts as large. A watermark is larger, a signature is smaller. */
const LARGE_AREA = 1 / 3

/**
 * Keeps watermarks and other large pictures below all other annotations, so that they don't receive touches meant for
 * these.
 */
export function keepLargePicturesBelow(app: ViewerApp): void {
  const reorder = ({ pageNumber }: { pageNumber: number }) => {
    for (const editor of app.annotations?.getEditors(pageNumber - 1) ?? [])
      if (editor.div && editor.width * editor.height > LARGE_AREA) editor.setInBackground()
  }
  app.eventBus.on('editorsrendered', reorder)
  app.eventBus.on('annotationeditorlayerrendered', reorder)
}
