/*
 * Builds the panel for inserting slides, pictures, shapes and other objects into a presentation.
 * Picture and shape tabs are shared with other apps, while the slide and other tabs belong to this
 * one. AddView only assembles the tabs; the inserting happens in their content.
 */
import { useServices } from '../../../../common/mobile/services/services-context'
import { Pages, TabbedPage } from '../../../../common/mobile/ui/pages'
import { PictureTab, ShapeTab } from '../../../../common/mobile/view/drawings/insert-tabs'
import { presentationOf } from '../../controller/presentation'
import { OtherTab } from './other-tab'
import { SlideTab } from './slide-tab'

/** Panel for inserting slides and objects. */
export function AddPanel() {
  return (
    <Pages section="View.Add">
      <AddView />
    </Pages>
  )
}

function AddView() {
  const services = useServices()
  const { translation } = services
  // The text input is looked up when the tab calls this function, so rendering doesn't depend on
  // the editor being there.
  const shapes = <ShapeTab textInput={() => presentationOf(services)?.page?.textInput} />
  const tabs = [
    { id: 'add-slide', icon: 'slide', caption: translation.t('View.Add.textSlide'), content: <SlideTab /> },
    { id: 'add-image', icon: 'image', caption: translation.t('View.Add.textImage'), content: <PictureTab /> },
    { id: 'add-shape', icon: 'shape', caption: translation.t('View.Add.textShape'), content: shapes },
    { id: 'add-other', icon: 'more', caption: translation.t('View.Add.textOther'), content: <OtherTab /> },
  ]
  return <TabbedPage tabs={tabs} />
}
