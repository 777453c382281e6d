import type { CBlockContainer } from '../blocks/block-container'
import { paragraphsOf } from '../blocks/container-selection'
import { watermarkGallery } from '../text/floating/watermark-names'
import { runsOf } from '../text/paragraph/paragraph-content'
import type { CTextRun } from '../text/run/text-run'
import { CControlDocPart } from './control-kinds'
import { CContentControlSettings } from './control-settings'
import { controlsIn } from './form-list'
import { CInlineContentControl } from './inline-control'

/** Returns a control around a run, by which other programs recognise a watermark. */
export function createWatermarkControl(run: CTextRun): CInlineContentControl {
  const docPart = new CControlDocPart({ gallery: watermarkGallery, unique: true }).share()
  const control = new CInlineContentControl(new CContentControlSettings({ docPart }).share())
  control.fill([run])
  return control
}

/**
 * Returns the first run in the watermark control of a header. This control can be in a line or around a paragraph.
 * Undefined if there is none.
 */
export function findWatermarkRun(header: CBlockContainer): CTextRun | undefined {
  const control = [...controlsIn([header])].find(({ docPartGallery }) => docPartGallery === watermarkGallery)
  const paragraph = paragraphsOf(header).find(({ controls }) =>
    controls.some(({ settings }) => settings.docPart?.gallery === watermarkGallery),
  )
  const holder = control ?? paragraph
  return holder && [...runsOf(holder)][0]
}
