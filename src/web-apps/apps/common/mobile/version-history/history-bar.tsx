/*
 * Shows the bar and the version list, and starts the history mode when the bar appears. The
 * controller asks the host for versions and writes them to the store, and this observer draws its
 * title from there. The back button and the handler given to `openPanels` both end the mode
 * through `controller.leave`.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { useCoveredDocument } from '../main/covered-document'
import type { ApplicationServices } from '../services/application-services'
import { useServices } from '../services/services-context'
import { IconButton } from '../ui/buttons'
import { Pages } from '../ui/pages'
import { usePanelKit } from '../ui/kit-panel'
import { Panel } from '../ui/panels'
import { VersionHistoryController } from './version-history-controller'
import { VersionHistoryPage } from './version-history-page'

/**
 * Both the panel and `useCoveredDocument` get this class, so the two uses must stay the same.
 */
const SHEET_CLASS = 'version-history-sheet'

/**
 * Controllers by the services of their page. Each page has only one, which receives the host's replies from its first
 * use on.
 */
const controllers = new WeakMap<ApplicationServices, VersionHistoryController>()

/**
 * The constructor adds listeners to the gateway and the notifications and never removes them. A
 * second controller for the same services would handle each reply twice.
 */
function controllerOf(services: ApplicationServices): VersionHistoryController {
  const controller = controllers.get(services) ?? new VersionHistoryController(services)
  controllers.set(services, controller)
  return controller
}

/** Bar that replaces the toolbar while the user looks at older versions. */
export const HistoryBar = observer(function HistoryBar() {
  const services = useServices()
  const { stores, translation, openPanels } = services
  const { storeVersionHistory: history, storeDocumentInfo } = stores
  const [controller] = useState(() => controllerOf(services))
  const [isListOpen, setIsListOpen] = useState(true)
  // Versions stay in the store after leaving, so a later `enter` selects the host's version
  // instead of asking again. The cleanup is what `openPanels.add` returns, and this effect doesn't
  // call `leave` when the bar goes away.
  useEffect(() => {
    controller.enter()
    return openPanels.add(() => void controller.leave(), { coversDocument: false })
  }, [controller, openPanels])
  const closeList = () => setIsListOpen(false)
  const canOpen = usePanelKit(isListOpen, closeList)
  // The version must be visible beside the list.
  useCoveredDocument(isListOpen && canOpen, SHEET_CLASS)
  const text = (name: string) => translation.t(`Common.VersionHistory.${name}`)
  // A version without a date has an empty `created`, and `||` then falls back to the document's
  // title. The button's id must match the panel's `target`.
  return (
    <header id="editor-navbar" className="main-bar">
      <div className="bar-start">
        <IconButton icon="back" label={text('textBack')} onClick={() => void controller.leave()} />
      </div>
      <div className="document-title">
        <span dir="auto">{history.currentVersion?.created || storeDocumentInfo.dataDoc?.title}</span>
      </div>
      <div className="bar-end">
        <IconButton
          id="btn-open-history"
          icon="history"
          label={text('textVersionHistory')}
          onClick={() => setIsListOpen(!isListOpen)}
        />
      </div>
      <Panel
        isOpen={isListOpen}
        onClose={closeList}
        target="#btn-open-history"
        phoneKind="sheet"
        phoneClass={`${SHEET_CLASS} page-version-history`}
        tabletId="version-history-popover"
      >
        <Pages section="Common.VersionHistory">
          <VersionHistoryPage controller={controller} />
        </Pages>
      </Panel>
    </header>
  )
})
