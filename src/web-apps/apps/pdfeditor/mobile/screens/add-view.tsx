/*
 * Builds the tabs of the panel that inserts objects into a PDF file and adds, moves, copies or
 * deletes its pages. Actions that go through useInserting share one path: the panel closes, the
 * editor is fetched, and only then does the change run. The pen row, the chart row and the picture
 * and shape tabs rely on shared components instead.
 */
import { useState } from 'react'
import type { PdfEditor } from '../../../../../engine/pdf/editor/pdf-editor'
import { DrawRow } from '../../../common/mobile/draw/draw-row'
import { showKeyboardAfterPanel } from '../../../common/mobile/main/soft-keyboard'
import { useServices } from '../../../common/mobile/services/services-context'
import { Pages, TabbedPage, usePages } from '../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../common/mobile/ui/rows'
import { NewChartPage } from '../../../common/mobile/view/charts/new-chart-page'
import { PictureTab, ShapeTab } from '../../../common/mobile/view/drawings/insert-tabs'
import { TableSize } from '../../../common/mobile/view/text/table-size'
import { pdfEditorOf } from '../controller/pdf-file'

/** Panel for inserting objects and pages. */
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
  // The tab gets a function instead of the text input, so the editor is looked up when the tab
  // asks for it and may still be missing while this renders.
  const shapes = <ShapeTab textInput={() => pdfEditorOf(services)?.page?.textInput} />
  const tabs = [
    { id: 'add-other', icon: 'draw-pen', caption: translation.t('Add.textOther'), content: <OtherTab /> },
    { id: 'add-image', icon: 'image', caption: translation.t('Add.textImage'), content: <PictureTab /> },
    { id: 'add-shape', icon: 'shape', caption: translation.t('Add.textShape'), content: shapes },
    { id: 'add-table', icon: 'table', caption: translation.t('Add.textTable'), content: <TableTab /> },
  ]
  return <TabbedPage tabs={tabs} />
}

/**
 * Returns a function that closes the panel and then passes the current editor to the given action.
 * If there is no PDF editor, the panel still closes and the action is skipped.
 */
function useInserting(): (insert: (editor: PdfEditor) => void) => void {
  const services = useServices()
  return insert => {
    services.mainPanels.closeOptions('add')
    const editor = pdfEditorOf(services)
    if (editor) insert(editor)
  }
}

const mostRows = 50

function TableTab() {
  const insert = useInserting()
  const insertTable = (columns: number, rows: number) =>
    insert(editor => {
      editor.zyl_addTable(columns, rows)
      // The table is inserted first. The text input is read through a function, and nothing here
      // waits for the keyboard.
      void showKeyboardAfterPanel(() => editor.page?.textInput)
    })
  return <TableSize mostRows={mostRows} onInsert={insertTable} />
}

function OtherTab() {
  const services = useServices()
  const pages = usePages()
  const insert = useInserting()
  // The initializer runs once, when the tab is first rendered, so the disabled rows and the
  // targets for moving and adding all refer to the same page and count. Without an editor both are
  // 0, which disables moving up, moving down and deleting.
  const [{ page, count }] = useState(() => {
    const { viewer } = pdfEditorOf(services) ?? {}
    return { page: viewer?.currentPage ?? 0, count: viewer?.pageCount ?? 0 }
  })
  // Makes a click handler that moves the page and then shows it at its new place. Page indexes
  // start at 0: with page 2 of a count of 5, moving up targets 1 and moving down targets 3. The
  // rows are disabled at page 0 and at page 4, so the target stays between 0 and 4.
  const moveTo = (target: number) => () =>
    insert(editor => {
      editor.zyl_movePages([page], target)
      editor.viewer.goTo({ page: target })
    })
  const addPage = (): void =>
    insert(editor => {
      // The new page takes the index after the current one, so with page 2 it is added at 3, and
      // the viewer goes there.
      editor.zyl_addPage(page + 1)
      editor.viewer.goTo({ page: page + 1 })
    })
  const text = (name: string) => services.translation.t(`Add.${name}`)
  return (
    <>
      <Rows>
        <DrawRow />
        <Row
          title={services.translation.t('Charts.textChart')}
          opensPage
          onClick={() => pages.open(<NewChartPage />)}
        />
      </Rows>
      <Rows>
        <Row
          title={text('textMarkToBlackOut')}
          onClick={() => insert(editor => editor.zyl_setRedactionMode(true, true))}
        />
      </Rows>
      <Rows>
        <Row title={text('textPageAfterThis')} onClick={addPage} />
        <Row title={text('textMovePageUp')} isDisabled={page === 0} onClick={moveTo(page - 1)} />
        <Row title={text('textMovePageDown')} isDisabled={page >= count - 1} onClick={moveTo(page + 1)} />
        <Row
          title={text('textCopyThisPage')}
          onClick={() => insert(editor => void editor.zyl_copyPages([editor.viewer.currentPage]))}
        />
        <Row
          title={text('textDeleteThisPage')}
          isDisabled={count < 2}
          onClick={() => insert(editor => editor.zyl_removePages([editor.viewer.currentPage]))}
        />
      </Rows>
    </>
  )
}
