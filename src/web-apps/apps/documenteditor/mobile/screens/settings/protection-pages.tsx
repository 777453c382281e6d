/*
 * Shows one of two forms, depending on whether the document is protected: one takes the kind of
 * change that remains allowed and an optional password, the other the password that lifts the
 * protection. They hand over to `protect` and `unprotect`, which ask the engine, update the shared
 * options and close the settings on success. If the engine refuses, the settings stay open and the
 * form keeps its entries.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import {
  c_oZylEDocProtect,
  type DocumentProtectionType,
} from '../../../../../../engine/common/base/constants/document-protection'
import { useServices } from '../../../../common/mobile/services/services-context'
import { TextButton } from '../../../../common/mobile/ui/buttons'
import { Page } from '../../../../common/mobile/ui/pages'
import { OptionList, Rows } from '../../../../common/mobile/ui/rows'
import { PasswordField } from '../../../../common/mobile/view/password-field'
import { warn } from '../../../../common/mobile/view/warn'
import { protect, unprotect } from './protection'

/**
 * `None` isn't offered as a kind, because `unprotect` uses that value to remove the protection.
 */
const { ReadOnly, Comments, Forms, TrackedChanges } = c_oZylEDocProtect
const kinds = [
  { value: ReadOnly, text: 'textReadOnly' },
  { value: Comments, text: 'textCommentsOnly' },
  { value: Forms, text: 'textFormsOnly' },
  { value: TrackedChanges, text: 'textTrackedChangesOnly' },
] as const

/** Page that protects the document or removes its protection. */
export const ProtectionPage = observer(function ProtectionPage() {
  // The flag is observed, so the forms are exchanged as soon as it changes. They are separate
  // components with separate state, so a password typed into one isn't carried over to the other.
  const { stores } = useServices()
  return stores.storeAppOptions.isProtected ? <LiftPage /> : <ProtectPage />
})

function ProtectPage() {
  const services = useServices()
  const [type, setType] = useState<DocumentProtectionType>(ReadOnly)
  const [password, setPassword] = useState('')
  const [repeated, setRepeated] = useState('')
  const [isBusy, setIsBusy] = useState(false)
  const text = (name: string) => services.translation.t(`Settings.${name}`)
  const start = async () => {
    // Two blank fields are equal and pass, which is how protection without a password is
    // requested.
    if (password !== repeated) return warn(services, text('textPasswordsDiffer'))
    // Set only after the comparison, so that a mismatch leaves the button usable. While the engine
    // works, the disabled button keeps a second tap from sending another request.
    setIsBusy(true)
    await protect(services, type, password)
    // Reached after a refusal too, since `protect` then returns false; the button can be used for
    // another attempt.
    setIsBusy(false)
  }
  return (
    <Page title={text('textProtection')}>
      <OptionList<DocumentProtectionType>
        title={text('textAllowed')}
        options={kinds.map(({ value, text: name }) => ({ value, displayValue: text(name) }))}
        value={type}
        onChange={setType}
      />
      <Rows title={text('textPasswordOptional')}>
        <PasswordField label={text('textPassword')} value={password} onChange={setPassword} />
        <PasswordField label={text('textRepeatPassword')} value={repeated} onChange={setRepeated} />
      </Rows>
      <div className="page-buttons">
        <TextButton isMain text={text('textProtect')} isDisabled={isBusy} onClick={() => void start()} />
      </div>
    </Page>
  )
}

function LiftPage() {
  const services = useServices()
  const [password, setPassword] = useState('')
  const [isBusy, setIsBusy] = useState(false)
  const text = (name: string) => services.translation.t(`Settings.${name}`)
  const lift = async () => {
    // Nothing is checked before this: a blank password is passed on as well, since a document can
    // be protected without one. The engine decides whether it fits.
    setIsBusy(true)
    await unprotect(services, password)
    setIsBusy(false)
  }
  return (
    <Page title={text('textProtection')}>
      <Rows>
        <PasswordField label={text('textPassword')} value={password} onChange={setPassword} />
      </Rows>
      <div className="page-buttons">
        <TextButton isMain text={text('textStopProtection')} isDisabled={isBusy} onClick={() => void lift()} />
      </div>
    </Page>
  )
}
