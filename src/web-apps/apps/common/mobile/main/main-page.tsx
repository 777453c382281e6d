import { App, f7, Page, View } from 'framework7-react'
import { observer } from 'mobx-react-lite'
import { type ComponentType, type ReactNode, useEffect, useState } from 'react'
import { IconSheet } from '../icons/icon'
import type { ApplicationServices } from '../services/application-services'
import { CaptionedButton, Toolbar } from '../toolbar/toolbar'
import { BarScroll, hasBackButton, renameDocument } from '../toolbar/toolbar-controller'
import { Panel } from '../ui/panels'
import { leaveEditor } from './leave-editor'
import { LongActions } from './long-actions'
import type { TextSections } from './main-controller'
import type { PanelName } from './main-panels'
import { ServicesProvider, useServices } from './services-context'

declare module '../../../../../engine/common/editor/event-registry' {
  interface EngineEvents {
    /** The document has been scrolled; the offset counts from its top, in layout pixels. */
    zyl_onScroll: [offset: number]
  }
}

/** Keys of the texts under the two buttons that open the editing panels. */
interface ButtonTexts {
  readonly edit: string
  readonly add: string
}

/** What an application puts into the main page. */
export interface MainPageContent {
  readonly sections: TextSections & { readonly edit: string }
  readonly buttonTexts: ButtonTexts
  /** The content of its panels. A panel without content has no button. */
  readonly panels: Readonly<Partial<Record<PanelName, ComponentType>>>
  /** Stands below the bar while the search is open. */
  readonly SearchBar?: ComponentType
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
  return (
    <ServicesProvider value={services}>
      <App theme="ios" popup={{ closeOnEscape: true }} popover={{ closeOnEscape: true }}>
        <IconSheet />
        <View main>
          <Page name="home" className="editor-page">
            <Bar content={content} />
            <EditingArea onReady={onReady} />
            <LongActions section={content.sections.main} />
          </Page>
        </View>
        <Panels content={content} />
        {content.controllers}
      </App>
    </ServicesProvider>
  )
}

function EditingArea({ onReady }: { readonly onReady: (area: HTMLElement) => void }) {
  const [area, setArea] = useState<HTMLElement | null>(null)
  useEffect(() => {
    if (area) onReady(area)
  }, [area, onReady])
  return <div id="editor_sdk" ref={setArea} />
}

const Bar = observer(function Bar({ content }: { readonly content: MainPageContent }) {
  const services = useServices()
  const { translation, mainPanels, stores, dialogs } = services
  const { sections, panels, SearchBar, buttonTexts } = content
  useBarHiding()
  const opens = (name: PanelName) => (panels[name] ? () => mainPanels.openOptions(name) : undefined)
  const isSearching = SearchBar !== undefined && mainPanels.isOpen('search')
  const rename = async () => {
    const { title = '', fileType = '' } = stores.storeDocumentInfo.dataDoc ?? {}
    const oldName = title.endsWith(`.${fileType}`) ? title.slice(0, -fileType.length - 1) : title
    const name = await dialogs.askText({ title: translation.t(`${sections.toolbar}.textRename`), text: oldName })
    if (name !== undefined) await renameDocument(services, { name, section: sections.edit })
  }
  return (
    <Toolbar
      section={sections.toolbar}
      onBack={
        hasBackButton(stores.storeAppOptions.config) ? () => void leaveEditor(services, sections.toolbar) : undefined
      }
      onSearch={SearchBar && (() => mainPanels.openOptions('search'))}
      onSettings={opens('settings')}
      onCollaboration={opens('coauth')}
      onRename={stores.storeAppOptions.canRename ? () => void rename() : undefined}
      editButtons={
        <>
          {panels.edit && (
            <CaptionedButton
              id="btn-edit"
              icon="format"
              label={translation.t(buttonTexts.edit)}
              isDisabled={stores.storeToolbarSettings.disabledControls}
              onClick={() => mainPanels.editShowOptions()}
            />
          )}
          {panels.add && (
            <CaptionedButton
              id="btn-add"
              icon="insert"
              label={translation.t(buttonTexts.add)}
              isDisabled={stores.storeToolbarSettings.disabledControls}
              onClick={() => mainPanels.openOptions('add')}
            />
          )}
        </>
      }
    >
      {isSearching && <SearchBar />}
    </Toolbar>
  )
})

/** The bar makes room while the user reads on, and comes back when he turns round. */
function useBarHiding(): void {
  const { notifications, editorApi, mainPanels } = useServices()
  useEffect(() => {
    const scroll = new BarScroll()
    const moveBar = (offset: number) => {
      const bar = document.getElementById('editor-navbar')
      const height = bar?.offsetHeight ?? 0
      if (!bar || height === 0 || mainPanels.isOpen('search')) return
      const movement = scroll.scrolled(offset)
      if (movement === 'hide') {
        mainPanels.closeOptions('fab')
        f7.navbar.hide(bar)
        editorApi.get()?.SetMobileTopOffset(undefined, 0)
      } else if (movement === 'show') {
        mainPanels.openOptions('fab')
        f7.navbar.show(bar)
        editorApi.get()?.SetMobileTopOffset(undefined, height)
      }
    }
    const listen = () => editorApi.get()?.zyl_registerCallback('zyl_onScroll', moveBar)
    if (editorApi.get()) listen()
    else notifications.on('engineCreated', listen)
    return () => {
      notifications.off('engineCreated', listen)
      editorApi.get()?.zyl_unregisterCallback('zyl_onScroll', moveBar)
    }
  }, [notifications, editorApi, mainPanels])
}

/** What each panel points at on a tablet. */
const panelButtons: Readonly<Partial<Record<PanelName, string>>> = {
  add: '#btn-add',
  edit: '#btn-edit',
  settings: '#btn-settings',
  coauth: '#btn-coauth',
}

const Panels = observer(function Panels({ content }: { readonly content: MainPageContent }) {
  const { mainPanels } = useServices()
  return Object.entries(panelButtons).map(([key, button]) => {
    const name = key as PanelName
    const Content = content.panels[name]
    if (!Content) return null
    const target = (name === 'edit' && mainPanels.editTarget) || button
    return (
      <OpenablePanel key={name} name={name} target={target}>
        <Content />
      </OpenablePanel>
    )
  })
})

const OpenablePanel = observer(function OpenablePanel({
  name,
  target,
  children,
}: {
  readonly name: PanelName
  readonly target: string
  readonly children: ReactNode
}) {
  const { mainPanels } = useServices()
  const [close] = useState(() => () => mainPanels.closeOptions(name))
  return (
    <Panel
      isOpen={mainPanels.isOpen(name)}
      onClosed={close}
      target={target}
      phoneClass={`${name}-popup`}
      tabletId={`${name}-popover`}
    >
      {children}
    </Panel>
  )
})
