import type { ViewerApp } from './viewer-app'

/** As parts of the page. A watermark is larger, a signature smaller. */
const LARGE_AREA = 1 / 3

/** Keeps watermarks and other large pictures below the rest, where they do not take the touches that mean something else. */
export function keepLargePicturesBelow(app: ViewerApp): void {
  const reorder = ({ pageNumber }: { pageNumber: number }) => {
    for (const editor of app.annotations?.getEditors(pageNumber - 1) ?? [])
      if (editor.div && editor.width * editor.height > LARGE_AREA) editor.setInBackground()
  }
  app.eventBus.on('editorsrendered', reorder)
  app.eventBus.on('annotationeditorlayerrendered', reorder)
}
