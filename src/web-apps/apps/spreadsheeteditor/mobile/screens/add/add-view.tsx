/*
 * Builds the insert panel out of tabs, each tab being a small component that fetches the services
 * itself and hands the user's choice to a handler. The options are settled in the provider before
 * AddView reads them, and they decide which tabs appear and which comes first. The page stack
 * between the provider and the view lets items such as the link form open as further pages. Flags
 * in the worksheet store disable the rows for links, sorting, equations and drawing, where true
 * means that the action is not available.
 */
import { observer } from 'mobx-react-lite'
import { loadChartCode } from '../../../../../../engine/common/editor/chart-code'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Pages, type PageTab, TabbedPage, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { DrawRow } from '../../../../common/mobile/draw/draw-row'
import { useLater } from '../../../../common/mobile/ui/later'
import { ChartGallery } from '../../../../common/mobile/view/charts/chart-gallery'
import { PictureSources } from '../../../../common/mobile/view/picture-sources'
import { NewEquationRow } from '../../../../common/mobile/view/text/new-equation-page'
import { ShapeGallery } from '../../../../common/mobile/view/shape-gallery'
import { spreadsheetOf } from '../../controller/spreadsheet'
import { storeWorksheets } from '../../stores/worksheets'
import { hideAddComment, onAddComment, onInsertByFile, onInsertByUrl, onShapeClick } from './add-controllers'
import { AddOptionsProvider, type AddPanelId, useAddContext } from './add-options'
import { FunctionGroups } from './function-groups'
import { onInsertChart } from './insert-chart'
import { LinkScreen } from './link-screen'
import { SortFilterPage } from './sort-filter-page'

/** Panel for inserting functions and objects. */
export function AddPanel() {
  // The provider has to stand above AddView, because useAddContext() throws without it.
  return (
    <AddOptionsProvider>
      <Pages section="View.Add">
        <AddView />
      </Pages>
    </AddOptionsProvider>
  )
}

const AddView = observer(function AddView() {
  const { translation } = useServices()
  // Without showPanels every tab is offered. The link form replaces the tabs only if 'other' is
  // the sole entry, since join() of two entries would give a longer text.
  const { showPanels, activeTab, isAddShapeHyperlink } = useAddContext()
  const text = (name: string) => translation.t(`View.Add.${name}`)
  const tabs: readonly (PageTab & { readonly id: AddPanelId })[] = [
    { id: 'function', icon: 'function', caption: text('textFunction'), content: <FunctionGroups /> },
    { id: 'chart', icon: 'chart', caption: translation.t('Charts.textChart'), content: <Charts /> },
    { id: 'image', icon: 'image', caption: text('textImage'), content: <ImageSources /> },
    { id: 'shape', icon: 'shape', caption: text('textShape'), content: <Shapes /> },
    { id: 'other', icon: 'more', caption: text('textOther'), content: <OtherItems /> },
  ]
  // In a drawing, the tab for other objects shows only the form for a link, because its other items are meant for
  // cells.
  if (isAddShapeHyperlink && showPanels?.join() === 'other') return <LinkScreen />
  // The order of the tabs comes from the array above, not from showPanels: both ['image', 'shape']
  // and ['shape', 'image'] show the pictures first.
  return <TabbedPage tabs={tabs.filter(({ id }) => showPanels?.includes(id) ?? true)} activeTab={activeTab} />
})

/** Gallery of chart types. Loads the code for charts when it is first shown. */
function Charts() {
  const services = useServices()
  const close = () => services.mainPanels.closeOptions('add')
  // Nothing is rendered while useLater() still returns undefined, so the gallery mounts only after
  // there is a result.
  if (useLater(loadChartCode, true, close) === undefined) return null
  return <ChartGallery onChoose={type => onInsertChart(services, type)} />
}

/**
 * Passes the chosen preset on to onShapeClick(), which gets the services because it is no
 * component and can't use hooks.
 */
function Shapes() {
  const services = useServices()
  return <ShapeGallery onChoose={preset => onShapeClick(services, preset)} />
}

function ImageSources() {
  const services = useServices()
  return (
    <PictureSources
      onLibrary={() => onInsertByFile(services)}
      onAddress={address => onInsertByUrl(services, address)}
    />
  )
}

/**
 * Each row checks its own protection flag, except that equations and drawing share 'Objects'. The
 * row for comments is left out instead of being disabled.
 */
function OtherItems() {
  const services = useServices()
  const { translation } = services
  const pages = usePages()
  // LinkScreen reads the selection once, when it mounts, so the order matters here. If
  // finishInput() doesn't succeed or there is no spreadsheet, the page stays closed.
  const openLink = () => {
    // The link page shows the text of the cell, so text that is still being typed has to be entered first.
    if (spreadsheetOf(services)?.finishInput()) pages.open(<LinkScreen />)
  }
  const text = (name: string) => translation.t(`View.Add.${name}`)
  return (
    <Rows>
      <Row
        title={text('textLink')}
        icon="link"
        opensPage
        isDisabled={storeWorksheets.wsProps['InsertHyperlinks'] === true}
        onClick={openLink}
      />
      <Row
        title={text('textSortAndFilter')}
        icon="sort-ascending"
        opensPage
        isDisabled={storeWorksheets.wsProps['Sort'] === true}
        onClick={() => pages.open(<SortFilterPage />)}
      />
      {!hideAddComment(services) && (
        <Row title={text('textComment')} icon="comments" onClick={() => onAddComment(services)} />
      )}
      <NewEquationRow
        editor={() => spreadsheetOf(services)}
        textInput={() => spreadsheetOf(services)?.textInput}
        isDisabled={storeWorksheets.wsProps['Objects'] === true}
      />
      <DrawRow isDisabled={storeWorksheets.wsProps['Objects'] === true} />
    </Rows>
  )
}
