import { useServices } from '../../../../common/mobile/services/services-context'
import { usePages } from '../../../../common/mobile/ui/pages'
import { PictureSources } from '../../../../common/mobile/view/picture-sources'
import { type ChoicePageRow, choicePages } from '../../../../common/mobile/view/text/choice-pages'
import { presentationOf } from '../../controller/presentation'

/** Pictures that stand before paragraphs, as bullets do. */
function BulletPictures() {
  const services = useServices()
  const pages = usePages()
  const insert = (address: string) => {
    pages.back()
    void presentationOf(services)?.zyl_setPictureBullet(address)
  }
  return <PictureSources onLibrary={() => void presentationOf(services)?.zyl_setPictureBullet()} onAddress={insert} />
}

/** The lists that text on slides has. */
export const lists: readonly ChoicePageRow[] = [
  { ...choicePages.bullets, Further: BulletPictures },
  choicePages.numbers,
]
