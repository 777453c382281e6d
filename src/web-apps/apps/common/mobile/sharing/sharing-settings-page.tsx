import { useEffect, useEffectEvent, useRef } from 'react'
import { parseMessage } from '../boot/window-messages'
import { useServices } from '../services/services-context'
import { Page, usePages } from '../ui/pages'
import { sharingPageOf } from './sharing-settings-controller'
import './sharing.css'

/** Page that shows the host's sharing settings. It closes when the host's page reports that the user is done. */
export function SharingSettingsPage() {
  const { stores, notifications, translation } = useServices()
  const pages = usePages()
  const frame = useRef<HTMLIFrameElement>(null)
  const address = sharingPageOf(stores.storeAppOptions)
  const hear = useEffectEvent(({ source, origin, data }: MessageEvent) => {
    if (!source || source !== frame.current?.contentWindow || origin !== address?.origin) return
    const message = parseMessage(data)
    if (message?.['Referer'] !== 'hollowmere') return
    if (message['needUpdate'] === true) notifications.trigger('collaboration:sharingupdate', message['sharingSettings'])
    pages.back()
  })
  useEffect(() => {
    const listen = (event: MessageEvent) => hear(event)
    // On a phone, the host's page needs the whole screen.
    const sheet = frame.current?.closest('.sheet-modal')
    sheet?.classList.add('has-whole-screen')
    window.addEventListener('message', listen)
    return () => {
      sheet?.classList.remove('has-whole-screen')
      window.removeEventListener('message', listen)
    }
  }, [])
  const title = translation.t('Common.Collaboration.textSharingSettings')
  return (
    <Page title={title}>
      <div className="sharing-placeholder">
        <iframe ref={frame} title={title} src={address?.href} />
      </div>
    </Page>
  )
}
