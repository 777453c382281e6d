import { useState } from 'react'
import { slideJump } from '../../../../engine/common/base/links'
import { addressOfSlide } from '../../../../engine/slide/model/slide-links'
import type { ApplicationServices } from '../../common/mobile/services/application-services'
import { useServices } from '../../common/mobile/services/services-context'
import { LongList } from '../../common/mobile/ui/long-list'
import { Page, usePages } from '../../common/mobile/ui/pages'
import { presentationOf } from './controller/presentation'
import './slide-list.css'

interface ListedPlace {
  /** Address in the form that links use, such as "ppaction://hlinkshowjump?jump=nextslide". */
  readonly address: string
  readonly caption: string
  /** Number of the slide, from 1. Undefined for places such as "next slide". */
  readonly number?: number
  readonly isHidden?: boolean
}

const jumps = [
  ['nextslide', 'textNextSlide'],
  ['previousslide', 'textPreviousSlide'],
  ['firstslide', 'textFirstSlide'],
  ['lastslide', 'textLastSlide'],
] as const

/** Address of the slide that follows the one with the link. */
export const toNextSlide = `${slideJump}nextslide`

/** Returns the places that a link can lead to: first "next slide" and similar, then all slides. */
export function placesInPresentation(services: ApplicationServices): readonly ListedPlace[] {
  const text = (name: string) => services.translation.t(`View.Add.${name}`)
  const slides = presentationOf(services)?.zyl_getSlides() ?? []
  return [
    ...jumps.map(([jump, name]) => ({ address: slideJump + jump, caption: text(name) })),
    ...slides.map(({ title, isHidden }, index) => ({
      address: addressOfSlide({ index }),
      caption: title || `${text('textSlide')} ${index + 1}`,
      number: index + 1,
      isHidden,
    })),
  ]
}

interface SlideListPageProps {
  /** Address of the currently chosen place. */
  readonly current: string
  readonly onChoose: (address: string) => void
}

export function SlideListPage({ current, onChoose }: SlideListPageProps) {
  const services = useServices()
  const { back } = usePages()
  const [places] = useState(() => placesInPresentation(services))
  const choose = ({ address }: ListedPlace) => {
    onChoose(address)
    back()
  }
  return (
    <Page title={services.translation.t('View.Add.textSlide')}>
      <LongList
        items={places.map(value => ({ caption: value.caption, value }))}
        current={places.find(({ address }) => address === current)}
        draw={place => <PlaceName place={place} />}
        onChoose={choose}
      />
    </Page>
  )
}

function PlaceName({ place: { number, caption, isHidden } }: { readonly place: ListedPlace }) {
  return (
    <span className={isHidden ? 'hidden-slide' : undefined}>
      {number !== undefined && <span className="slide-number">{number}</span>}
      {caption}
    </span>
  )
}
