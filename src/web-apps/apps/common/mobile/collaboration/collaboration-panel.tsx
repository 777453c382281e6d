import { observer } from 'mobx-react-lite'
import { useServices } from '../services/services-context'
import { Page, Pages, usePages } from '../ui/pages'
import { Row, Rows } from '../ui/rows'
import { collaborationPages } from './collaboration-pages'
import { collaborationRows } from './collaboration-rows'

/**
 * Panel for collaboration. If it was opened for a certain page, it begins with that page, which then has no "back"
 * button. Otherwise it begins with the list of all pages.
 */
export const CollaborationPanel = observer(function CollaborationPanel() {
  const path = useServices().mainPanels.pathOf('coauth')
  const requestedPage = path === undefined ? undefined : collaborationPages[path]
  return (
    <Pages key={path} section="Common.Collaboration">
      {requestedPage?.() ?? <CollaborationPage />}
    </Pages>
  )
})

const CollaborationPage = observer(function CollaborationPage() {
  const { translation, stores } = useServices()
  const pages = usePages()
  const text = (name: string) => translation.t(`Common.Collaboration.${name}`)
  return (
    <Page title={text('textCollaboration')}>
      <Rows>
        {Object.entries(collaborationRows)
          .filter(([, row]) => row.isShown(stores))
          .map(([path, row]) => (
            <Row
              key={path}
              title={text(row.text)}
              icon={row.icon}
              opensPage
              onClick={() => pages.open(collaborationPages[path]?.())}
            />
          ))}
      </Rows>
    </Page>
  )
})
