import { useState } from 'react'
import { completeAddress } from '../../../../../engine/common/base/links'
import type { HyperlinkProps } from '../../../../../engine/word/text/paragraph/interface-items'
import { useServices } from '../../../common/mobile/services/services-context'
import { TextButton } from '../../../common/mobile/ui/buttons'
import { LongList, type ListItem } from '../../../common/mobile/ui/long-list'
import { Page, usePages } from '../../../common/mobile/ui/pages'
import { Row, Rows, TextRow } from '../../../common/mobile/ui/rows'
import { warn } from '../../../common/mobile/view/warn'
import { wordEditorOf } from '../controller/word-document'

/** Place in the document to which a link leads. */
interface LinkPlace {
  readonly caption: string
  readonly anchor?: string
  /** Id of a heading. */
  readonly heading?: string
}

interface LinkFields {
  readonly address: string
  readonly place: LinkPlace | undefined
  readonly text: string
  readonly tip: string
}

function fieldsOf(link: HyperlinkProps | undefined): LinkFields {
  const { address = '', anchor, text = '' } = link ?? {}
  const place = anchor === undefined ? undefined : { anchor, caption: anchor.replace(/^_/, '').replaceAll('_', ' ') }
  // If a link has no tip of its own, `tooltip` tells where the link leads, which doesn't belong in this field.
  const tip = link && 'tooltip' in link.link ? link.link.tooltip : link?.tooltip
  return { address, place, text, tip: tip ?? '' }
}

interface LinkFormProps {
  /** Link to change, or undefined for a new one. */
  readonly link?: HyperlinkProps | undefined
  /** Text that becomes a link, or an empty string if nothing is selected. */
  readonly selectedText?: string
  /** Called before the document is changed, because the change opens the keyboard again. */
  readonly onDone: () => void
}

/** Form that adds or changes a link. */
export function LinkForm({ link, selectedText = '', onDone }: LinkFormProps) {
  const services = useServices()
  const pages = usePages()
  const [fields, setFields] = useState(() => ({ ...fieldsOf(link), ...(!link && { text: selectedText }) }))
  const text = (name: string) => services.translation.t(`Add.${name}`)
  const change = (changed: Partial<LinkFields>) => setFields(before => ({ ...before, ...changed }))
  const { address, place, tip } = fields

  const save = () => {
    const target = place ? undefined : completeAddress(address)
    if (!place && target === undefined) return void warn(services, text('txtNotUrl'))
    const editor = wordEditorOf(services)
    const { anchor, heading } = place ?? {}
    const isNewText = fields.text !== (link?.text ?? selectedText)
    const shown = fields.text || (place?.caption ?? address.trim())
    const linkProps = {
      address: target,
      anchor,
      heading,
      tooltip: tip || (link && ''),
      // The link of a picture shows no text, and must not get any.
      ...((isNewText || (!link && fields.text === '')) && { text: shown }),
    }
    onDone()
    if (link) editor?.zyl_changeHyperlink({ ...linkProps, link: link.link })
    else editor?.zyl_addHyperlink(linkProps)
  }
  const remove = () => {
    onDone()
    if (link) wordEditorOf(services)?.zyl_removeHyperlink(link)
  }
  return (
    <>
      <Rows>
        <TextRow
          title={text('textAddress')}
          placeholder={place ? '' : text('textRequired')}
          inputMode="url"
          value={place ? '' : address}
          onChange={next => change({ address: next, place: undefined })}
        />
        <Row
          title={text('textPlace')}
          value={place?.caption}
          opensPage
          onClick={() => pages.open(<PlacesPage onChoose={next => change({ place: next })} />)}
        />
      </Rows>
      <Rows>
        <TextRow title={text('textDisplay')} value={fields.text} onChange={shown => change({ text: shown })} />
        <TextRow title={text('textTip')} value={tip} onChange={next => change({ tip: next })} />
      </Rows>
      <div className="page-buttons">
        {link && <TextButton text={text('textRemoveLink')} onClick={remove} />}
        <TextButton isMain text={text(link ? 'textDone' : 'textInsert')} onClick={save} />
      </div>
    </>
  )
}

/** Page with the headings and bookmarks of the document. */
function PlacesPage({ onChoose }: { readonly onChoose: (place: LinkPlace) => void }) {
  const services = useServices()
  const { back } = usePages()
  const [places] = useState((): readonly ListItem<LinkPlace>[] => {
    const editor = wordEditorOf(services)
    const headings = editor?.zyl_getOutline().map(({ text: caption, id: heading }) => ({ caption, heading })) ?? []
    const bookmarks = editor?.zyl_getBookmarks().map(anchor => ({ caption: anchor, anchor })) ?? []
    return [...headings, ...bookmarks].map(value => ({ caption: value.caption, value }))
  })
  const choose = (place: LinkPlace) => {
    onChoose(place)
    back()
  }
  return (
    <Page title={services.translation.t('Add.textPlace')}>
      {places.length === 0 && <p className="empty-page">{services.translation.t('Add.textNoPlaces')}</p>}
      <LongList items={places} onChoose={choose} />
    </Page>
  )
}
