import { observer } from 'mobx-react-lite'
import { openLink } from '../../../../../engine/common/base/links'
import { appVersion } from '../services/app-version'
import { buildNumber, type Maker, maker } from '../services/build-values'
import { useServices } from '../services/services-context'
import { Page } from '../ui/pages'
import { isRecord, textMember } from '../utils/read-member'

const editorNames = {
  de: 'DOCUMENT EDITOR',
  pe: 'PRESENTATION EDITOR',
  sse: 'SPREADSHEET EDITOR',
  pdfe: 'PDF EDITOR',
} as const

/** A web address without a scheme gets one. */
function webLink(address: string): string {
  return /^https?:\/\//i.test(address) ? address : `http://${address}`
}

/** Pictures come from the web, or stand in the address itself. */
function isPicture(address: string | undefined): address is string {
  return address !== undefined && /^(?:https?:\/\/|data:image\/)/i.test(address)
}

interface AboutLine {
  readonly text: string
  readonly link?: string
}

/** From above; what is missing has no line. The customer is who has put his name on the application, of any shape. */
export function aboutLines(customer: unknown, { name, address, www }: Maker): readonly AboutLine[] {
  const of = (member: string) => textMember(customer, member) ?? ''
  const lines = [
    { text: of('mail'), link: `mailto:${of('mail')}` },
    { text: of('phone'), link: `tel:${of('phone')}` },
    { text: of('address') },
    { text: of('name') },
    { text: of('info') },
    { text: of('www'), link: webLink(of('www')) },
    { text: address },
    { text: name },
    { text: www.replace(/^https?:\/\/|\/$/gi, ''), link: webLink(www) },
  ]
  return lines.filter(({ text }) => text !== '')
}

/** The application, its version, and how to reach those who stand behind it. */
export const AboutPage = observer(function AboutPage() {
  const { translation, stores } = useServices()
  const { canBranding, customization } = stores.storeAppOptions
  const text = (name: string) => translation.t(`About.${name}`)
  const customer = canBranding && isRecord(customization['customer']) ? customization['customer'] : undefined
  const logo = textMember(customer, 'logo')
  const { textEditor = editorNames[globalThis.editorType] } = translation.section('About')
  return (
    <Page title={text('textAbout')}>
      <div className="about">
        {isPicture(logo) && <img src={logo} alt="" />}
        <h2>{textEditor.toUpperCase()}</h2>
        <p>{`${text('textVersion')} ${appVersion()}.${buildNumber}`}</p>
        {aboutLines(customer, maker).map(({ text: line, link }, place) =>
          link === undefined ? (
            <p key={place}>{line}</p>
          ) : (
            <button key={place} type="button" onClick={() => openLink(link)}>
              {line}
            </button>
          ),
        )}
      </div>
    </Page>
  )
})
