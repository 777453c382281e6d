import { getSelectedDrawings } from '../../common/drawing/control/selection'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CPdfAnnotation, isStampOfFile } from '../annotations/annotation'
import { drawingHolders } from '../document/page-object'
import type { PdfEditor } from './pdf-editor'

/** Copying is not asynchronous, so its code comes as soon as something on the pages is selected. */
export const copyCode: { loaded: typeof import('./copied-drawings') | undefined; load(): Promise<void> } = {
  loaded: undefined,
  async load() {
    copyCode.loaded ??= await import('./copied-drawings')
  },
}

/** The selected ones. Of stamps only the file has a picture, so they stay where they are. */
export function drawingsToCopy({ drawings }: PdfEditor): readonly GraphicObjectBase[] {
  return getSelectedDrawings(drawings).filter(drawing => {
    const holder = drawingHolders.get(drawing)
    return !(holder instanceof CPdfAnnotation && isStampOfFile(holder))
  })
}
