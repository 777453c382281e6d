import { insertPicture } from './insert-picture'
import { askText, showNotice } from './page-dialogs'
import { elementById, onTap } from './page-elements'
import { textOf } from './page-texts'
import { connectSignatureDialogs } from './signature-dialogs'
import type { ViewerApp } from './viewer-app'
import { readWatermark, setWatermark } from './watermark'

/** Pictures of the device, signatures and the watermark. The library tells of the first two itself. */
export function connectInsertMenu(app: ViewerApp, onWatermarkChanged: () => void): void {
  const chooser = elementById('pictureChooser', HTMLInputElement)
  onTap('addImage', () => chooser.click())
  chooser.addEventListener('change', async () => {
    const picture = chooser.files?.[0]
    // The same picture can be chosen again.
    chooser.value = ''
    if (picture) await insertPicture(app, picture).catch(() => showNotice(textOf('unreadablePicture')))
  })
  connectSignatureDialogs(async picture => {
    await insertPicture(app, await (await fetch(picture)).blob(), { shareOfWidth: 1 / 3 })
  })
  onTap('addWatermark', async () => {
    if (!app.document) return
    const question = { value: readWatermark(app.document), hint: textOf('watermarkHint') }
    const text = await askText(textOf('watermarkText'), question)
    if (text === undefined) return
    await setWatermark(app.document, app.viewer.container, text.trim())
    onWatermarkChanged()
  })
}
