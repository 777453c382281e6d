/*
 * Starts the download of the document in a chosen format. Most formats go straight to the editor,
 * but plain text first needs an encoding. For that, saveAs sends a notification, and
 * TextEncodingPopup opens its dialog and starts the download itself, so the popup has to be
 * mounted by then.
 */
import { useEffect, useState } from 'react'
import { c_oZylFileType, type FileType } from '../../../../../../engine/common/editor/document-io/file-types'
import { zyl_CDownloadOptions } from '../../../../../../engine/common/editor/document-io/write-document'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { useServices } from '../../../../common/mobile/services/services-context'
import { DOWNLOAD_MODE, encodingChoices, EncodingDialog } from '../../../../common/mobile/view/encoding-dialog'
import { wordEditorOf } from '../../controller/word-document'

/**
 * Merges the event into the shared interface, so that its name and its empty argument list are
 * known to the compiler wherever it is sent or heard.
 */
declare module '../../../../common/mobile/services/contracts' {
  interface NotificationArguments {
    /** Asks the user for the encoding, because the document is to be saved as plain text. */
    openTextEncoding: []
  }
}

export function saveAs(services: ApplicationServices, type: FileType): void {
  services.mainPanels.closeOptions('settings')
  if (type === c_oZylFileType.TXT) services.notifications.trigger('openTextEncoding')
  else void wordEditorOf(services)?.zyl_DownloadAs(new zyl_CDownloadOptions(type))
}

/** Dialog for the encoding of a document that is saved as plain text. */
export function TextEncodingPopup() {
  const services = useServices()
  const { notifications } = services
  const [isOpen, setIsOpen] = useState(false)
  // Unsubscribing needs the same function that was subscribed, so it is kept in a constant.
  // Without it, a popup mounted again would leave its old listener behind.
  useEffect(() => {
    const open = () => setIsOpen(true)
    notifications.on('openTextEncoding', open)
    return () => notifications.off('openTextEncoding', open)
  }, [notifications])
  // Runs when the user confirms an encoding; closing the dialog by closeModal downloads nothing.
  const save = (codePage: number) => {
    setIsOpen(false)
    const options = new zyl_CDownloadOptions(c_oZylFileType.TXT)
    options.zyl_setAdvancedOptions({ codePage })
    void wordEditorOf(services)?.zyl_DownloadAs(options)
  }
  return (
    <EncodingDialog
      isOpen={isOpen}
      encodeData={encodingChoices}
      valueEncoding={-1}
      mode={DOWNLOAD_MODE}
      onSaveFormat={save}
      closeModal={() => setIsOpen(false)}
    />
  )
}
