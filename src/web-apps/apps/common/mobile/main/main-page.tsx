import { observer } from 'mobx-react-lite'
import { type ComponentType, type ReactNode, useCallback, useEffect, useState } from 'react'
import { openLink } from '../../../../../engine/common/base/links'
import { CoEditingController } from '../collaboration/coediting-controller'
import { CommentsController } from '../comments/comments-controller'
import { ViewCommentsController } from '../comments/view-comments-controller'
import { SharingSettingsController } from '../sharing/sharing-settings-controller'
import { hasCollaboration } from '../collaboration/collaboration-rows'
import { DrawMode } from '../draw/draw-toolbar'
import { IconSheet } from '../icons/icon'
import { Plugins } from '../plugins/plugin-dialog'
import { ReviewStart } from '../review/review-start'
import type { ApplicationServices } from '../services/application-services'
import { ServicesProvider, useServices } from '../services/services-context'
import { useBarHiding } from '../toolbar/bar-hiding'
import type { EditFeatureHooks } from '../toolbar/edit-feature-hooks'
import { Toolbar } from '../toolbar/toolbar'
import { addressOfFolder, hasBackButton, renameDocument } from '../toolbar/toolbar-controller'
import { TextButton } from '../ui/buttons'
import { useLater } from '../ui/later'
import { usePanelKit } from '../ui/kit-panel'
import { Panel } from '../ui/panels'
import { EDITING_AREA_ID } from '../utils/editing-area'
import { Notices } from '../view/snackbar'
import { useCoveredDocument } from './covered-document'
import { leaveEditor } from './leave-editor'
import { LongActions } from './long-actions'
import { followLostPictures } from './lost-pictures'
import type { ContentPanel } from './main-panels'

type BarPanel = Exclude<ContentPanel, 'fab'>

type LoadContent = () => Promise<ComponentType>

/** Parts of the main page that each application provides. */
export interface MainPageContent {
  readonly hooks?: EditFeatureHooks
  /**
   * Functions that load the content of a panel when it first opens. The content consists of `Pages`, and its texts are
   * in `lang/texts`. A panel without content has no button.
   */
  readonly panels: Readonly<Partial<Record<ContentPanel, LoadContent>>>
  /** Shown below the toolbar while the search is open. */
  readonly SearchBar?: ComponentType
  /** Shown between the toolbar and the document. */
  readonly AboveDocument?: ComponentType
  /** Shown below the document. */
  readonly BelowDocument?: ComponentType
  /** Controllers without a fixed place on the page, such as the context menu. */
  readonly controllers?: ReactNode
}

interface MainPageProps {
  readonly services: ApplicationServices
  readonly content: MainPageContent
  /** Called once, with the element in which the engine shows the document. */
  readonly onReady: (area: HTMLElement) => void
}

/** Page with the toolbar, the document, and the panels over it. */
export function MainPage({ services, content, onReady }: MainPageProps) {
  const { hooks } = content
  const hasComments = hooks?.getEditCommentControllers !== undefined
  useEffect(() => {
    new CoEditingController(services)
    if (globalThis.editorType === 'de') new ReviewStart(services)
    if (hasComments) new CommentsController(services)
    new SharingSettingsController(services)
  }, [services, hasComments])
  return (
    <ServicesProvider value={services}>
      <IconSheet />
      <main className="editor-page">
        <Bar content={content} />
        {content.AboveDocument && <content.AboveDocument />}
        <EditingArea onReady={onReady} />
        {content.BelowDocument && <content.BelowDocument />}
        <DrawMode />
        {content.panels.fab && <FloatingButton load={content.panels.fab} />}
        <LongActions />
        <Notices />
      </main>
      <Panels content={content} />
      <Plugins />
      {content.controllers}
      {hooks?.getEditCommentControllers?.()}
      {hasComments && <ViewCommentsController />}
    </ServicesProvider>
  )
}

function EditingArea({ onReady }: { readonly onReady: (area: HTMLElement) => void }) {
  const { editorApi } = useServices()
  const [area, setArea] = useState<HTMLElement | null>(null)
  useEffect(() => {
    if (!area) return undefined
    onReady(area)
    // The area grows when the toolbar hides, and shrinks when the soft keyboard opens.
    const observer = new ResizeObserver(() => editorApi.get()?.areaResized())
    observer.observe(area)
    const stopFollowing = followLostPictures(area, () => editorApi.get()?.redrawAll())
    return () => {
      observer.disconnect()
      stopFollowing()
    }
  }, [area, onReady, editorApi])
  return <div id={EDITING_AREA_ID} ref={setArea} />
}

const Bar = observer(function Bar({ content }: { readonly content: MainPageContent }) {
  const services = useServices()
  const { translation, mainPanels, stores, dialogs, notifications } = services
  const { storeAppOptions: options, storeToolbarSettings: settings, storeDocumentInfo } = stores
  const { panels, SearchBar, hooks } = content
  const isHidden = useBarHiding()
  const opens = (name: ContentPanel) => panels[name] && (() => mainPanels.openOptions(name))

  const rename = async () => {
    const text = (name: string) => translation.t(`Edit.${name}`)
    const { title = '', fileType = '' } = storeDocumentInfo.dataDoc ?? {}
    const name = await dialogs.askText({
      title: translation.t('Toolbar.textRename'),
      text: title.endsWith(`.${fileType}`) ? title.slice(0, -fileType.length - 1) : title,
      cancelText: text('textCancel'),
      confirmText: text('textOk'),
    })
    if (name !== undefined) await renameDocument(services, name)
  }

  const isReadOnly = settings.disabledControls || settings.disabledEditControls || stores.users.isDisconnected
  // Actions that a protected document still allows, such as comments, have their own buttons.
  const isTextFixed = isReadOnly || !options.canEditText || stores.storeReview.isPreview
  const goBack = () => {
    const folder = addressOfFolder(options.config)
    void leaveEditor(services, folder === undefined ? undefined : () => openLink(folder))
  }
  const editButtons =
    options.isEdit || !options.areRightsKnown
      ? hooks?.getToolbarOptions?.({
          t: translation.t,
          disabledEdit: isTextFixed,
          disabledAdd: isTextFixed,
          onEditClick: opens('edit'),
          onAddClick: opens('add'),
        })
      : undefined

  if (stores.storeVersionHistory.isVersionHistoryMode) return <History />
  if (options.isDrawMode) {
    const done = <TextButton text={translation.t('Draw.textDone')} onClick={() => notifications.trigger('draw:stop')} />
    return <Toolbar isHidden={false} isReadOnly={isReadOnly} editButtons={done} />
  }
  return (
    <>
      <Toolbar
        isHidden={isHidden}
        isReadOnly={isReadOnly}
        onBack={hasBackButton(options.config) ? goBack : undefined}
        onSearch={SearchBar && (() => mainPanels.openOptions('search'))}
        onSettings={opens('settings')}
        onCollaboration={hasCollaboration(stores) ? opens('coauth') : undefined}
        onRename={options.canRename ? () => void rename() : undefined}
        editButtons={editButtons}
      />
      {SearchBar && mainPanels.isOpen('search') && <SearchBar />}
    </>
  )
})

const loadHistoryBar = async () => (await import('../version-history/history-bar')).HistoryBar

/** Bar for older versions of the document. Its code is loaded when the user first opens them. */
const History = observer(function History() {
  const { storeVersionHistory } = useServices().stores
  const isOpen = storeVersionHistory.isVersionHistoryMode
  const Content = useLater(loadHistoryBar, isOpen, () => storeVersionHistory.changeVersionHistoryMode(false))
  return isOpen && Content && <Content />
})

/** Selectors of the toolbar's buttons at which the panels point on a tablet. */
const panelButtons: Readonly<Record<BarPanel, string>> = {
  add: '#btn-add',
  edit: '#btn-edit',
  settings: '#btn-settings',
  coauth: '#btn-coauth',
  navigation: '#btn-settings',
}

function Panels({ content }: { readonly content: MainPageContent }) {
  return (Object.keys(panelButtons) as BarPanel[]).map(name => {
    const load = content.panels[name]
    return load && <MainPanel key={name} name={name} load={load} />
  })
}

const FloatingButton = observer(function FloatingButton({ load }: { readonly load: LoadContent }) {
  const { mainPanels } = useServices()
  const isOpen = mainPanels.isOpen('fab')
  const Content = useLater(load, isOpen, () => mainPanels.closeOptions('fab'))
  return isOpen && Content && <Content />
})

/**
 * CSS classes of the panels that leave the document visible on a phone, because the user needs to see the formatted or
 * reviewed text, or the place to go to.
 */
const sheetClasses: Readonly<Partial<Record<BarPanel, string>>> = {
  edit: 'edit-sheet',
  navigation: 'navigation-sheet',
  coauth: 'coauth__sheet',
}

interface MainPanelProps {
  readonly name: BarPanel
  readonly load: LoadContent
}

const MainPanel = observer(function MainPanel({ name, load }: MainPanelProps) {
  const { mainPanels } = useServices()
  const close = useCallback(() => mainPanels.closeOptions(name), [mainPanels, name])
  const sheetClass = sheetClasses[name]
  const phoneClass = sheetClass ?? `${name}-popup`
  const isWanted = mainPanels.isOpen(name)
  const canOpen = usePanelKit(isWanted, close)
  const Content = useLater(load, isWanted, close)
  const isOpen = isWanted && canOpen && Content !== undefined
  // In the navigation panel the user looks for another place, so the document doesn't scroll back to the selection.
  useCoveredDocument(isOpen && (name === 'edit' || name === 'coauth'), phoneClass)
  return (
    <Panel
      isOpen={isOpen}
      onClose={close}
      target={mainPanels.targetOf(name) ?? panelButtons[name]}
      phoneKind={sheetClass === undefined ? 'popup' : 'sheet'}
      phoneClass={phoneClass}
      tabletId={`${name}-popover`}
      tabletHeight={name === 'coauth' ? 430 : undefined}
      buttonId={name === 'add' || name === 'edit' ? `btn-${name}` : undefined}
    >
      {Content && <Content />}
    </Panel>
  )
})
