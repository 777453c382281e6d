/*
 * Shows layout, transition and style of the slide with a page behind each, and commands to
 * duplicate or delete slides. Values come from the slide format store, and changes go to the
 * engine. As the components observe the store, a row shows the new value once the store has it;
 * nothing is copied into local state.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { presentationOf } from '../../controller/presentation'
import { storeSlideDesign } from '../../stores/slide-design'
import { storeSlideFormat } from '../../stores/slide-format'
import { LayoutGrid } from '../layout-grid'
import { StylePage } from './style-page'
import { TransitionPage, transitionText } from './transition-page'

/** Tab for the current slide or all selected slides. */
export const SlideTab = observer(function SlideTab() {
  const services = useServices()
  const pages = usePages()
  // Both are undefined while the store has no format, and the rows then show no value. The layout
  // is an index into `arrayLayouts`, where 0 is valid, so it must be compared with undefined and
  // not tested for truth.
  const { layout, transition } = storeSlideFormat.format ?? {}
  const text = (name: string) => services.translation.t(`View.Edit.${name}`)
  // Unlike duplicating, which leaves the panel open, deleting closes it first.
  const remove = () => {
    services.mainPanels.closeOptions('edit')
    presentationOf(services)?.zyl_removeSlides()
  }
  return (
    <>
      <Rows>
        <Row
          title={text('textLayout')}
          value={layout === undefined ? undefined : storeSlideDesign.arrayLayouts[layout]?.name}
          opensPage
          onClick={() => pages.open(<LayoutPage />)}
        />
        <Row
          title={text('textTransitions')}
          value={transition && text(transitionText(transition))}
          opensPage
          onClick={() => pages.open(<TransitionPage />)}
        />
        <Row title={text('textStyle')} opensPage onClick={() => pages.open(<StylePage />)} />
      </Rows>
      <Rows>
        <Row title={text('textDuplicateSlide')} onClick={() => presentationOf(services)?.zyl_duplicateSlides()} />
        <Row title={text('textDeleteSlide')} onClick={remove} />
      </Rows>
    </>
  )
})

/**
 * Reads the chosen layout from the store itself instead of getting it as a prop, so the mark moves
 * while the page is open.
 */
const LayoutPage = observer(function LayoutPage() {
  const services = useServices()
  return (
    <Page title={services.translation.t('View.Edit.textLayout')}>
      <LayoutGrid
        chosen={storeSlideFormat.format?.layout}
        onChoose={layout => presentationOf(services)?.zyl_setSlideLayout(layout)}
      />
    </Page>
  )
})
