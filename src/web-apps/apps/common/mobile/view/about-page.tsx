import { observer } from 'mobx-react-lite'
import { openLink } from '../../../../../engine/common/base/links'
import { appVersion } from '../services/app-version'
import { useServices } from '../services/services-context'
import { Page } from '../ui/pages'
import { Row, Rows } from '../ui/rows'
import { isRecord, textMember } from '../utils/read-member'

const editorNames = { de: 'DOCUMENT EDITOR', pe: 'PRESENTATION EDITOR', sse: 'SPREADSHEET EDITOR' } as const

/** A web address without a scheme gets one. */
export function webLink(address: string): string {
  return /^https?:\/\//i.test(address) ? address : `http://${address}`
}

/** Pictures come from the web, or stand in the address itself. */
function isPicture(address: string | undefined): address is string {
  return address !== undefined && /^(?:https?:\/\/|data:image\/)/i.test(address)
}

/** The application and its version; where a customer has put his name on it, how to reach him. */
export const AboutPage = observer(function AboutPage() {
  const { translation, stores } = useServices()
  const { canBranding, customization } = stores.storeAppOptions
  const text = (name: string) => translation.t(`About.${name}`)
  const customer = canBranding && isRecord(customization['customer']) ? customization['customer'] : undefined
  const of = (name: string) => textMember(customer, name) || undefined
  const [logo, name, mail, phone, www] = ['logo', 'name', 'mail', 'phone', 'www'].map(of)
  const links = [
    { shown: mail, link: `mailto:${mail}` },
    { shown: phone, link: `tel:${phone}` },
    { shown: www, link: webLink(www ?? '') },
  ]
  const lines = [name, of('address'), of('info')].filter(line => line !== undefined)
  return (
    <Page title={text('textAbout')}>
      <div className="about">
        {isPicture(logo) && <img src={logo} alt="" />}
        <h2>{editorNames[globalThis.editorType]}</h2>
        <p>{`${text('textVersion')} ${appVersion()}`}</p>
        {lines.map(line => (
          <p key={line}>{line}</p>
        ))}
      </div>
      {links.some(({ shown }) => shown !== undefined) && (
        <Rows>
          {links.map(
            ({ shown, link }) => shown !== undefined && <Row key={link} title={shown} onClick={() => openLink(link)} />,
          )}
        </Rows>
      )}
    </Page>
  )
})
