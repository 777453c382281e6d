/*
 * Collects the kind, target, text and tip of a link in one form, which serves both for new links
 * and for existing ones. The add page takes a snapshot of the selection and passes it to the form
 * as props. The form turns these into its own fields, and saving turns the fields back into
 * properties for the engine. Nothing reaches the engine before the save or remove button is
 * tapped.
 */
import { useMemo, useState } from 'react'
import { completeAddress } from '../../../../../../engine/common/base/links'
import type { ShownLink } from '../../../../../../engine/slide/editor/link-commands'
import { useServices } from '../../../../common/mobile/services/services-context'
import { TextButton } from '../../../../common/mobile/ui/buttons'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { useClosePanel } from '../../../../common/mobile/ui/panels'
import { Row, Rows, TextRow } from '../../../../common/mobile/ui/rows'
import { LinkTypePage } from '../../../../common/mobile/view/link-type-page'
import { warn } from '../../../../common/mobile/view/warn'
import { presentationOf } from '../../controller/presentation'
import { placesInPresentation, SlideListPage, toNextSlide } from '../../slide-list'

/** Kinds of link targets. */
const LinkType = { Slide: 0, Address: 1 } as const
type LinkType = (typeof LinkType)[keyof typeof LinkType]

/**
 * Order in which the type page gets the kinds, each with its text key.
 */
const linkTypes = [
  [LinkType.Address, 'textExternalLink'],
  [LinkType.Slide, 'textSlideInThisPresentation'],
] as const

/**
 * What the user has entered. Both targets are kept side by side, so switching the kind back and
 * forth loses neither of them.
 */
interface LinkFields {
  readonly type: LinkType
  readonly address: string
  /** Address of the chosen slide. Kept while `type` is an external address. */
  readonly slideAddress: string
  readonly text: string
  readonly tip: string
}

function fieldsOf({ address = '', text = '', tip = '' }: Partial<ShownLink>): LinkFields {
  const isPlace = address.startsWith('ppaction://')
  return {
    type: isPlace ? LinkType.Slide : LinkType.Address,
    address: isPlace ? '' : address,
    slideAddress: isPlace ? address : toNextSlide,
    text,
    tip,
  }
}

interface LinkFormProps {
  /** Link to change. Undefined for a new link. */
  readonly link?: ShownLink | undefined
  /** Whether the link has a text. Links on drawings have none. */
  readonly hasText: boolean
  /** Text that becomes a link. Empty if no text is selected. */
  readonly selectedText?: string
}

/** Form that adds a link or changes one. */
export function LinkForm({ link, hasText, selectedText = '' }: LinkFormProps) {
  const services = useServices()
  const pages = usePages()
  const close = useClosePanel()
  // The props count only on the first render. To show another link in a form that stays mounted,
  // the parent must give it a new `key`, as the formatting panel does.
  const [fields, setFields] = useState(() => fieldsOf(link ?? { text: selectedText }))
  const text = (name: string) => services.translation.t(`View.Add.${name}`)
  const change = (changed: Partial<LinkFields>) => setFields(before => ({ ...before, ...changed }))
  const { type, address, slideAddress, tip } = fields
  const isPlace = type === LinkType.Slide
  // Caption of the target slide, looked up again only if the services, the kind or the slide
  // address change. Undefined for external addresses and for a slide address that is not in the
  // list.
  const placeName = useMemo(
    () =>
      isPlace ? placesInPresentation(services).find(listed => listed.address === slideAddress)?.caption : undefined,
    [services, isPlace, slideAddress],
  )

  const save = () => {
    // Only typed addresses go through `completeAddress`. If that gives undefined, a warning
    // appears and the form stays open with its fields, because the return comes before `close`.
    const target = isPlace ? slideAddress : completeAddress(address)
    if (target === undefined) return void warn(services, text('txtNotUrl'))
    // The text is sent only if it differs from what was there, so that saving just a new address
    // or tip leaves the text alone. A new link without selected text counts as new text too,
    // although '' equals '': it needs something to show.
    const isNewText = fields.text !== (link?.text ?? selectedText) || (!link && fields.text === '')
    // An empty text falls back to the slide caption or the trimmed address. With nothing selected
    // and "example" typed as the address, the link shows "example".
    const shown = fields.text || (placeName ?? address.trim())
    const linkProps = { address: target, tooltip: tip || undefined, ...(hasText && isNewText && { text: shown }) }
    close()
    // `link.link` is passed along if the shown link has one, next to the changed properties.
    if (link) presentationOf(services)?.zyl_changeHyperlink({ ...linkProps, ...(link.link && { link: link.link }) })
    else presentationOf(services)?.zyl_addHyperlink(linkProps)
  }
  const remove = () => {
    close()
    presentationOf(services)?.zyl_removeHyperlink(link)
  }
  return (
    <>
      <Rows>
        <Row
          title={text('textLinkType')}
          value={text(isPlace ? 'textSlide' : 'textExternalLink')}
          opensPage
          onClick={() =>
            pages.open(
              <LinkTypePage<LinkType> types={linkTypes} curType={type} changeType={next => change({ type: next })} />,
            )
          }
        />
        {isPlace ? (
          <Row
            title={text('textSlide')}
            value={placeName}
            opensPage
            onClick={() =>
              pages.open(<SlideListPage current={slideAddress} onChoose={next => change({ slideAddress: next })} />)
            }
          />
        ) : (
          <TextRow
            title={text('textAddress')}
            placeholder={text('textRequired')}
            inputMode="url"
            value={address}
            onChange={next => change({ address: next })}
          />
        )}
      </Rows>
      <Rows>
        {hasText && (
          <TextRow title={text('textDisplay')} value={fields.text} onChange={shown => change({ text: shown })} />
        )}
        <TextRow title={text('textTip')} value={tip} onChange={next => change({ tip: next })} />
      </Rows>
      <div className="page-buttons">
        {link && <TextButton text={text('textRemoveLink')} onClick={remove} />}
        <TextButton isMain text={text(link ? 'textDone' : 'textInsert')} onClick={save} />
      </div>
    </>
  )
}

/** Page that adds a link to the selected text or drawing, or changes the existing link. */
export function AddLinkPage() {
  const services = useServices()
  // Read once, so the form keeps the link and text that were selected when the page opened.
  // `hasText` needs `isOfDrawings` to be exactly false: without a selection format, the text row
  // is left out.
  const [props] = useState((): LinkFormProps => {
    const editor = presentationOf(services)
    return {
      link: editor?.zyl_getLink(),
      hasText: editor?.zyl_getSelectionFormat()?.isOfDrawings === false,
      selectedText: editor?.zyl_getSelectedText() ?? '',
    }
  })
  return (
    <Page title={services.translation.t('View.Add.textLink')}>
      <LinkForm {...props} />
    </Page>
  )
}
