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
import { Panel, usePanelKit } from '../ui/panels'
import { EDITING_AREA_ID } from '../utils/editing-area'
import { Notices } from '../view/snackbar'
import { useCoveredDocument } from './covered-document'
import { leaveEditor } from './leave-editor'
import { LongActions } from './long-actions'
import type { ContentPanel } from './main-panels'

type BarPanel = Exclude<ContentPanel, 'fab'>

type LoadContent = () => Promise<ComponentType>

/** What an application puts into the main page. */
export interface MainPageContent {
  readonly hooks?: EditFeatureHooks
  /**
   * Fetch the content of its panels, each made of `Pages`, when they first open; the texts lie in `lang/texts`. A panel
   * without content has no button.
   */
  readonly panels: Readonly<Partial<Record<ContentPanel, LoadContent>>>
  /** Stands below the bar while the search is open. */
  readonly SearchBar?: ComponentType
  /** Stand between the bar and the document, and below the document. */
  readonly AboveDocument?: ComponentType
  readonly BelowDocument?: ComponentType
  /** Controllers that have no place of their own on the page, such as the context menu. */
  readonly controllers?: ReactNode
}

interface MainPageProps {
  readonly services: ApplicationServices
  readonly content: MainPageContent
  /** Called once, with the element in which the engine shows the document. */
  readonly onReady: (area: HTMLElement) => void
}

/** The page with the bar, the document, and the panels over it. */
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
    // It grows when the bar hides, and shrinks when the soft keyboard opens.
    const observer = new ResizeObserver(() => editorApi.get()?.areaResized())
    observer.observe(area)
    return () => observer.disconnect()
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
  // What a protection leaves, such as comments, has buttons of its own.
  const isTextFixed = isReadOnly || !options.canEditText || stores.storeReview.hidesChanges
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

/** Fetched when somebody looks at older versions. */
const History = observer(function History() {
  const { storeVersionHistory } = useServices().stores
  const isOpen = storeVersionHistory.isVersionHistoryMode
  const Content = useLater(loadHistoryBar, isOpen, () => storeVersionHistory.changeVersionHistoryMode(false))
  return isOpen && Content && <Content />
})

/** On a tablet, panels point at these buttons of the bar. */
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

/** On a phone, these leave the document in sight: the user sees what he formats or reviews, or where he looks for a place. */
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
  // Who looks for another place has not asked to go back to his selection.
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
    >
      {Content && <Content />}
    </Panel>
  )
})
