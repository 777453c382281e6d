import type { AnnotationModes } from './annotation-modes'
import { insertPicture } from './insert-picture'
import { askText, showNotice } from './page-dialogs'
import { elementById, onTap } from './page-elements'
import { textOf } from './page-texts'
import { connectSignatureDialogs } from './signature-dialogs'
import type { ViewerApp } from './viewer-app'
import { readWatermark, setWatermark } from './watermark'

/** Connects the menu for inserting pictures, signatures and the watermark. */
export function connectInsertMenu(app: ViewerApp, modes: AnnotationModes): void {
  const chooser = elementById('pictureChooser', HTMLInputElement)
  onTap('addImage', () => chooser.click())
  chooser.addEventListener('change', async () => {
    const picture = chooser.files?.[0]
    // This allows the user to choose the same picture again.
    chooser.value = ''
    if (picture) await insertPicture(app, picture).catch(() => showNotice(textOf('unreadablePicture')))
  })
  connectSignatureDialogs(async picture => {
    await insertPicture(app, await (await fetch(picture)).blob(), { shareOfWidth: 1 / 3 })
  })
  onTap('addWatermark', async () => {
    const { annotations, document, viewer } = app
    if (!annotations || !document) return
    const before = readWatermark(document)
    const question = { value: before, hint: textOf('watermarkHint') }
    const text = await askText(textOf('watermarkText'), question)
    if (text === undefined || text.trim() === before) return
    // Finishing a drawing removes its steps from the undo history, but only if they are the last ones. So this must
    // happen before a new step is added.
    modes.finishOpenAnnotations()
    const change = (watermark: string) => () => setWatermark(document, viewer.container, watermark)
    annotations.addCommands({ cmd: change(text.trim()), undo: change(before), mustExec: true })
  })
}
