import { useServices } from '../../../../common/mobile/services/services-context'
import { usePages } from '../../../../common/mobile/ui/pages'
import { PictureSources } from '../../../../common/mobile/view/picture-sources'
import { type ChoicePageRow, choicePages } from '../../../../common/mobile/view/text/choice-pages'
import { presentationOf } from '../../controller/presentation'

/** Choices for a picture that is used as the bullet of paragraphs. */
function BulletPictures() {
  const services = useServices()
  const pages = usePages()
  const insert = (address: string) => {
    pages.back()
    void presentationOf(services)?.zyl_setPictureBullet(address)
  }
  return <PictureSources onLibrary={() => void presentationOf(services)?.zyl_setPictureBullet()} onAddress={insert} />
}

/** Kinds of lists for text on slides. */
export const lists: readonly ChoicePageRow[] = [
  { ...choicePages.bullets, Further: BulletPictures },
  choicePages.numbers,
]
