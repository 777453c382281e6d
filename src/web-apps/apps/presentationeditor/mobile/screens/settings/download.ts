import type { FileType } from '../../../../../../engine/common/editor/document-io/file-types'
import { zyl_CDownloadOptions } from '../../../../../../engine/common/editor/document-io/write-document'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { presentationOf } from '../../controller/presentation'

/** The panel closes in any case. */
export function onSaveFormat(services: ApplicationServices, type?: FileType): void {
  if (type !== undefined) void presentationOf(services)?.zyl_DownloadAs(new zyl_CDownloadOptions(type))
  services.mainPanels.closeOptions('settings')
}
