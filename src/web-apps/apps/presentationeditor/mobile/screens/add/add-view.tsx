import { useServices } from '../../../../common/mobile/services/services-context'
import { Pages, TabbedPage } from '../../../../common/mobile/ui/pages'
import { PictureTab } from '../../../../common/mobile/view/drawings/insert-tabs'
import { OtherTab } from './other-tab'
import { SlideTab } from './slide-tab'
import { SlideShapeTab } from './shape-tab'

/** Panel for inserting slides and objects. */
export function AddPanel() {
  return (
    <Pages section="View.Add">
      <AddView />
    </Pages>
  )
}

function AddView() {
  const { translation } = useServices()
  const tabs = [
    { id: 'add-slide', icon: 'slide', caption: translation.t('View.Add.textSlide'), content: <SlideTab /> },
    { id: 'add-image', icon: 'image', caption: translation.t('View.Add.textImage'), content: <PictureTab /> },
    { id: 'add-shape', icon: 'shape', caption: translation.t('View.Add.textShape'), content: <SlideShapeTab /> },
    { id: 'add-other', icon: 'more', caption: translation.t('View.Add.textOther'), content: <OtherTab /> },
  ]
  return <TabbedPage tabs={tabs} />
}
