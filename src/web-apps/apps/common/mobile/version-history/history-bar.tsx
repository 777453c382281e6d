import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import type { ApplicationServices } from '../services/application-services'
import { useServices } from '../services/services-context'
import { IconButton } from '../ui/buttons'
import { Pages } from '../ui/pages'
import { Panel } from '../ui/panels'
import { VersionHistoryController } from './version-history-controller'
import { VersionHistoryPage } from './version-history-page'

/** One for each page: the host's answers are heard from its first use on. */
const controllers = new WeakMap<ApplicationServices, VersionHistoryController>()

function controllerOf(services: ApplicationServices): VersionHistoryController {
  const controller = controllers.get(services) ?? new VersionHistoryController(services)
  controllers.set(services, controller)
  return controller
}

/** Takes the place of the bar while older versions are looked at. */
export const HistoryBar = observer(function HistoryBar() {
  const services = useServices()
  const { stores, translation, openPanels } = services
  const { storeVersionHistory: history, storeDocumentInfo } = stores
  const [controller] = useState(() => controllerOf(services))
  const [isListOpen, setIsListOpen] = useState(true)
  useEffect(() => {
    controller.enter()
    return openPanels.add(() => void controller.leave(), { coversDocument: false })
  }, [controller, openPanels])
  const text = (name: string) => translation.t(`Common.VersionHistory.${name}`)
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
        onClose={() => setIsListOpen(false)}
        target="#btn-open-history"
        phoneKind="sheet"
        phoneClass="version-history-sheet page-version-history"
        tabletId="version-history-popover"
      >
        <Pages section="Common.VersionHistory">
          <VersionHistoryPage controller={controller} />
        </Pages>
      </Panel>
    </header>
  )
})
