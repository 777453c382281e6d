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

/** Returns the address with a scheme, which is added if it is missing. */
function webLink(address: string): string {
  return /^https?:\/\//i.test(address) ? address : `http://${address}`
}

/** Whether the address is that of a picture on the web, or contains the picture itself. */
function isPicture(address: string | undefined): address is string {
  return address !== undefined && /^(?:https?:\/\/|data:image\/)/i.test(address)
}

interface AboutLine {
  readonly text: string
  readonly link?: string
}

/**
 * Returns the lines of the About page from top to bottom, without missing ones. `customer` is the company or person
 * that has put a name on the application, as unchecked data.
 */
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

/** Page with the name of the application, its version, and contact information. */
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
        {aboutLines(customer, maker).map(({ text: line, link }, index) =>
          link === undefined ? (
            <p key={index}>{line}</p>
          ) : (
            <button key={index} type="button" onClick={() => openLink(link)}>
              {line}
            </button>
          ),
        )}
      </div>
    </Page>
  )
})
