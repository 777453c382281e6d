import { useState } from 'react'
import { DrawRow } from '../../../../common/mobile/draw/draw-row'
import { useServices } from '../../../../common/mobile/services/services-context'
import { TextButton } from '../../../../common/mobile/ui/buttons'
import { Page, Pages, TabbedPage, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { wordEditorOf } from '../../controller/word-document'
import { LinkForm } from '../link-form'
import { CountRow } from '../../../../common/mobile/view/text/number-rows'
import { TableStyles } from '../../../../common/mobile/view/text/table-styles'
import { BookmarksPage } from './bookmarks-page'
import { ContentsPage } from './contents-page'
import { PictureTab, ShapeTab } from './drawing-tabs'
import { BreakRows, NoteRows, PageNumberRow } from './insertions'

/** The panel for inserting. */
export function AddPanel() {
  return (
    <Pages section="Add">
      <AddView />
    </Pages>
  )
}

function AddView() {
  const { translation } = useServices()
  const tabs = [
    { id: 'add-table', icon: 'table', caption: translation.t('Add.textTable'), content: <TableTab /> },
    { id: 'add-image', icon: 'image', caption: translation.t('Add.textImage'), content: <PictureTab /> },
    { id: 'add-shape', icon: 'shape', caption: translation.t('Add.textShape'), content: <ShapeTab /> },
    { id: 'add-other', icon: 'more', caption: translation.t('Add.textOther'), content: <OtherTab /> },
  ]
  return <TabbedPage tabs={tabs} />
}

const [mostColumns, mostRows] = [20, 100]

function TableTab() {
  const services = useServices()
  const [columns, setColumns] = useState(3)
  const [rows, setRows] = useState(3)
  const text = (name: string) => services.translation.t(`Add.${name}`)
  const insert = (styleName?: string) => {
    services.mainPanels.closeOptions('add')
    wordEditorOf(services)?.zyl_addTable(columns, rows, styleName)
  }
  return (
    <>
      <Rows>
        <CountRow title={text('textColumns')} count={columns} most={mostColumns} onChange={setColumns} />
        <CountRow title={text('textRows')} count={rows} most={mostRows} onChange={setRows} />
      </Rows>
      <div className="page-buttons">
        <TextButton isMain text={text('textInsertTable')} onClick={() => insert()} />
      </div>
      <TableStyles title={text('textInsertInStyle')} value={undefined} onChange={insert} />
    </>
  )
}

function OtherTab() {
  const services = useServices()
  const [canAddLink] = useState(() => wordEditorOf(services)?.zyl_canAddHyperlink() ?? false)
  const pages = usePages()
  const text = (name: string) => services.translation.t(`Add.${name}`)
  return (
    <>
      <Rows title={text('textReferences')}>
        <Row title={text('textLink')} opensPage isDisabled={!canAddLink} onClick={() => pages.open(<AddLinkPage />)} />
        <Row title={text('textBookmark')} opensPage onClick={() => pages.open(<BookmarksPage />)} />
        <Row title={text('textTableContents')} opensPage onClick={() => pages.open(<ContentsPage />)} />
        <PageNumberRow />
      </Rows>
      <BreakRows />
      <NoteRows />
      <Rows>
        <DrawRow />
      </Rows>
    </>
  )
}

function AddLinkPage() {
  const services = useServices()
  const [selectedText] = useState(() => wordEditorOf(services)?.zyl_getSelectedText() ?? '')
  return (
    <Page title={services.translation.t('Add.textLink')}>
      <LinkForm selectedText={selectedText} onDone={() => services.mainPanels.closeOptions('add')} />
    </Page>
  )
}
