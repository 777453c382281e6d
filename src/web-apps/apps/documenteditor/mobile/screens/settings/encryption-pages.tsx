/*
 * Lets the user set or remove the password that a file needs for opening. The page keeps the two
 * typed entries in local state and hands an accepted password to `setFilePassword`, which passes
 * it to the engine, records in the shared application options that the file is encrypted, and
 * closes the settings. Removal goes through `deleteFilePassword` and ends with the opposite flag.
 * `canEncrypt` guards the engine's commands, and the settings list also uses it to decide whether
 * this page is offered.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { EditorBase } from '../../../../../../engine/common/editor/editor-base'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { hasCommands } from '../../../../common/mobile/services/has-commands'
import { useServices } from '../../../../common/mobile/services/services-context'
import { TextButton } from '../../../../common/mobile/ui/buttons'
import { Page } from '../../../../common/mobile/ui/pages'
import { Rows } from '../../../../common/mobile/ui/rows'
import { PasswordField } from '../../../../common/mobile/view/password-field'
import { warn } from '../../../../common/mobile/view/warn'

/** Commands of an editor that can encrypt files. Without them, the settings don't offer a password for the file. */
interface EncryptionCommands {
  zyl_setCurrentPassword(password: string): void
  zyl_resetPassword(): void
}

/**
 * Both command names are checked because the narrowed type promises both: after this guard,
 * callers use either one without a cast.
 */
export function canEncrypt(editor: EditorBase | undefined): editor is EditorBase & EncryptionCommands {
  return hasCommands<EncryptionCommands>(editor, 'zyl_setCurrentPassword', 'zyl_resetPassword')
}

type EncryptionServices = Pick<ApplicationServices, 'editorApi' | 'stores' | 'mainPanels'>

export function setFilePassword({ editorApi, stores, mainPanels }: EncryptionServices, password: string): void {
  const editor = editorApi.get()
  if (canEncrypt(editor)) editor.zyl_setCurrentPassword(password)
  stores.storeAppOptions.setEncryptionFile(true)
  mainPanels.closeOptions('settings')
}

export function deleteFilePassword({ editorApi, stores, mainPanels }: EncryptionServices): void {
  const editor = editorApi.get()
  stores.storeAppOptions.setEncryptionFile(false)
  if (canEncrypt(editor)) editor.zyl_resetPassword()
  mainPanels.closeOptions('settings')
}

/** Page for the password without which the file can't be opened. */
export const EncryptionPage = observer(function EncryptionPage() {
  const services = useServices()
  const [password, setPassword] = useState('')
  const [repeated, setRepeated] = useState('')
  const text = (name: string) => services.translation.t(`Settings.${name}`)
  // The button is disabled only while the first field is blank, so "abc" with a blank repetition
  // still gets here. It ends in the warning, and the page stays open with both entries kept for
  // correction.
  const set = () => {
    if (password === repeated) return setFilePassword(services, password)
    void warn(services, text('textPasswordsDiffer'))
  }
  return (
    <Page title={text('textFilePassword')}>
      <Rows>
        <PasswordField label={text('textPassword')} value={password} onChange={setPassword} />
        <PasswordField label={text('textRepeatPassword')} value={repeated} onChange={setRepeated} />
      </Rows>
      <div className="page-buttons">
        {services.stores.storeAppOptions.isFileEncrypted && (
          <TextButton text={text('textDeletePassword')} onClick={() => deleteFilePassword(services)} />
        )}
        <TextButton isMain text={text('textSetPassword')} isDisabled={password === ''} onClick={set} />
      </div>
    </Page>
  )
})
