import type { FileType } from '../../../../../../engine/common/editor/document-io/file-types'
import { zyl_CDownloadOptions } from '../../../../../../engine/common/editor/document-io/write-document'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { presentationOf } from '../../controller/presentation'

/** Saves the presentation in another format. The panel is closed even if `type` is undefined. */
export function onSaveFormat(services: ApplicationServices, type?: FileType): void {
  if (type !== undefined) void presentationOf(services)?.zyl_DownloadAs(new zyl_CDownloadOptions(type))
  services.mainPanels.closeOptions('settings')
}
