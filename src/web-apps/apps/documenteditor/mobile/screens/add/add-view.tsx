/*
 * Builds the panel for inserting, with tabs for tables, pictures, shapes and everything else. The
 * tabs fetch the editor when they need it instead of holding on to it. Actions that finish the
 * user's work close the panel, while the rows for links, bookmarks and contents open a further
 * page inside it.
 */
import { useState } from 'react'
import { DrawRow } from '../../../../common/mobile/draw/draw-row'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, Pages, TabbedPage, usePages } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { PictureTab, ShapeTab } from '../../../../common/mobile/view/drawings/insert-tabs'
import { NewEquationRow } from '../../../../common/mobile/view/text/new-equation-page'
import { NewTable } from '../../../../common/mobile/view/text/new-table'
import { wordEditorOf } from '../../controller/word-document'
import { LinkForm } from '../link-form'
import { BookmarksPage } from './bookmarks-page'
import { ContentsPage } from './contents-page'
import { BreakRows, NoteRows, PageNumberRow } from './insertions'

/** Panel for inserting. */
export function AddPanel() {
  return (
    <Pages section="Add">
      <AddView />
    </Pages>
  )
}

function AddView() {
  const services = useServices()
  const { translation } = services
  // The text input is passed as a function because the editor or its page may not exist yet when
  // the tab is drawn.
  const shapes = <ShapeTab textInput={() => wordEditorOf(services)?.page?.textInput} />
  const tabs = [
    { id: 'add-table', icon: 'table', caption: translation.t('Add.textTable'), content: <TableTab /> },
    { id: 'add-image', icon: 'image', caption: translation.t('Add.textImage'), content: <PictureTab /> },
    { id: 'add-shape', icon: 'shape', caption: translation.t('Add.textShape'), content: shapes },
    { id: 'add-other', icon: 'more', caption: translation.t('Add.textOther'), content: <OtherTab /> },
  ]
  return <TabbedPage tabs={tabs} />
}

function TableTab() {
  const services = useServices()
  // The panel is closed before the table goes in. If there is no editor, it still closes and
  // nothing is inserted.
  const insert = (columns: number, rows: number, styleName?: string) => {
    services.mainPanels.closeOptions('add')
    wordEditorOf(services)?.zyl_addTable(columns, rows, styleName)
  }
  return <NewTable onInsert={insert} />
}

function OtherTab() {
  const services = useServices()
  // Asked once when the tab is mounted, so the row doesn't follow later changes of the selection.
  // Without an editor the link row is disabled.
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
        <NewEquationRow
          editor={() => wordEditorOf(services)}
          textInput={() => wordEditorOf(services)?.page?.textInput}
        />
        <DrawRow />
      </Rows>
    </>
  )
}

/**
 * The form reports through onDone that it has finished, and only then does the whole panel close.
 */
function AddLinkPage() {
  const services = useServices()
  // The selected text is read once when the page opens and stays the same while the user types in
  // the form. With no editor it is an empty string.
  const [selectedText] = useState(() => wordEditorOf(services)?.zyl_getSelectedText() ?? '')
  return (
    <Page title={services.translation.t('Add.textLink')}>
      <LinkForm selectedText={selectedText} onDone={() => services.mainPanels.closeOptions('add')} />
    </Page>
  )
}
