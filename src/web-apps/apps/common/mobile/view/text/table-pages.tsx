/*
 * Shows the commands and settings for the table at the selection, and the pages that open from
 * them. The main page takes the table's format from the shared selection store and offers only the
 * commands that suit it. Changes go straight to the editor, which is looked up when the user acts.
 * Splitting a cell and editing a formula work differently: their pages collect the input in local
 * state and send it when the button is pressed.
 */
import { observer } from 'mobx-react-lite'
import { type ReactNode, useState } from 'react'
import type { TableFormat } from '../../../../../../engine/word/tables/table-format'
import type { TableLookPart } from '../../../../../../engine/word/tables/table-properties'
import { useServices } from '../../services/services-context'
import { TextButton } from '../../ui/buttons'
import { Page, usePages } from '../../ui/pages'
import { Row, Rows, SwitchRow, TextRow } from '../../ui/rows'
import { ColorPage } from '../colors/color-page'
import { type TextEditor, textEditorOf } from './text-editor'
import { storeSelectionFormat } from './selection-format'
import { CountRow } from './number-rows'
import { TableStyles } from './table-styles'
import { paletteColor, textColor } from './colors'
import { TableBordersPage } from './table-borders-page'

interface TableAction {
  /**
   * Key below `Edit.` in the translations. It is also the React key of the row, so it must be
   * unique among the actions.
   */
  readonly title: string
  /**
   * If this is missing, the command is offered for every table.
   */
  readonly isOffered?: (table: TableFormat) => boolean
  readonly run: (editor: TextEditor) => void
}

/** Commands for the rows, columns and cells of a table. */
export const tableActions: readonly TableAction[] = [
  { title: 'textInsertRowAbove', run: editor => editor.zyl_addTableRows('before') },
  { title: 'textInsertRowBelow', run: editor => editor.zyl_addTableRows('after') },
  { title: 'textInsertColumnBefore', run: editor => editor.zyl_addTableColumns('before') },
  { title: 'textInsertColumnAfter', run: editor => editor.zyl_addTableColumns('after') },
  { title: 'textMergeCells', isOffered: table => table.canMerge, run: editor => editor.zyl_mergeTableCells() },
  { title: 'textDeleteRows', run: editor => editor.zyl_removeTableRows() },
  { title: 'textDeleteColumns', run: editor => editor.zyl_removeTableColumns() },
  { title: 'textDeleteTable', run: editor => editor.zyl_removeTable() },
]

/**
 * The first item of each pair is both the key read from the table's `look` and the argument of
 * `zyl_setTableLook`, so a switch shows the same part that it changes.
 */
const lookParts: readonly (readonly [TableLookPart, title: string])[] = [
  ['FirstRow', 'textFirstRow'],
  ['LastRow', 'textLastRow'],
  ['BandedRows', 'textBandedRows'],
  ['FirstColumn', 'textFirstColumn'],
  ['LastColumn', 'textLastColumn'],
  ['BandedColumns', 'textBandedColumns'],
]

interface TablePageProps {
  /** Additional rows for the tables of an application. */
  readonly children?: ReactNode
}

/** Page for the table around the cursor. */
export const TablePage = observer(function TablePage({ children }: TablePageProps) {
  const services = useServices()
  const pages = usePages()
  const { table } = storeSelectionFormat.format ?? {}
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  const editor = () => textEditorOf(services)
  // This return must stay below the hooks, because React needs the same hooks in the same order on
  // each render.
  if (!table) return null
  // The getter reads the store when it is called instead of using `table` from this render, so the
  // colour page can follow a later change of the background. `onChange` passes on a missing colour
  // too, as this page offers "none"; the page for border colours ignores it.
  const chooseBackground = () =>
    pages.open(
      <ColorPage
        hasNone
        title={text('textCellColor')}
        getColor={() => paletteColor(storeSelectionFormat.format?.table?.background, 'transparent')}
        onChange={color => editor()?.zyl_setTableProperty('background', textColor(color))}
      />,
    )
  // Does nothing if the editor isn't available at the time of the click.
  const run = (action: TableAction) => {
    const current = editor()
    if (current) action.run(current)
  }
  return (
    <>
      <Rows>
        {tableActions
          .filter(({ isOffered = () => true }) => isOffered(table))
          .map(action => (
            <Row key={action.title} title={text(action.title)} onClick={() => run(action)} />
          ))}
        {table.canSplit && (
          <Row title={text('textSplitCell')} opensPage onClick={() => pages.open(<SplitCellPage />)} />
        )}
        {editor()?.zyl_getTableFormula && (
          <Row title={text('textFormula')} opensPage onClick={() => pages.open(<FormulaPage />)} />
        )}
      </Rows>
      <Rows>
        <Row title={text('textTableStyle')} opensPage onClick={() => pages.open(<TableStylePage />)} />
        <Row title={text('textCellColor')} opensPage onClick={chooseBackground} />
        <Row title={text('textBorders')} opensPage onClick={() => pages.open(<TableBordersPage />)} />
        {children}
      </Rows>
    </>
  )
})

/**
 * This page can stay open when the selection leaves the table. Then `table` is undefined, all
 * switches are off and no style is marked.
 */
const TableStylePage = observer(function TableStylePage() {
  const services = useServices()
  const { table } = storeSelectionFormat.format ?? {}
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  return (
    <Page title={text('textTableStyle')}>
      <Rows>
        {lookParts.map(([part, title]) => (
          <SwitchRow
            key={part}
            title={text(title)}
            isOn={table?.look[part] ?? false}
            onChange={isOn => textEditorOf(services)?.zyl_setTableLook(part, isOn)}
          />
        ))}
      </Rows>
      <TableStyles
        title={text('textStyle')}
        value={table?.styleName}
        onChange={name => textEditorOf(services)?.zyl_setTableStyle(name)}
      />
    </Page>
  )
})

/**
 * Upper limit for both the columns and the rows into which a cell can be split.
 */
const mostParts = 20

function SplitCellPage() {
  const services = useServices()
  const { back } = usePages()
  // With the initial values, pressing the button at once splits the cell into two columns and one
  // row, like the split command of the context menu.
  const [columns, setColumns] = useState(2)
  const [rows, setRows] = useState(1)
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  const split = () => {
    // Columns come first here, then rows. Both are numbers, so the compiler wouldn't notice if
    // they were swapped.
    textEditorOf(services)?.zyl_splitTableCell(columns, rows)
    back()
  }
  return (
    <Page title={text('textSplitCell')}>
      <Rows>
        <CountRow title={text('textColumns')} count={columns} most={mostParts} onChange={setColumns} />
        <CountRow title={text('textRows')} count={rows} most={mostParts} onChange={setRows} />
      </Rows>
      <div className="page-buttons">
        <TextButton isMain text={text('textSplitCell')} onClick={split} />
      </div>
    </Page>
  )
}

/** Page for the formula in the table cell with the cursor. */
function FormulaPage() {
  const services = useServices()
  // The function passed to `useState` runs only on the first render. From then on the fields hold
  // the user's input, and a change of the formula in the document doesn't overwrite it. A cell for
  // which the editor returns nothing starts with "=", ready for typing.
  const [{ formula, format }, setFields] = useState(
    () => textEditorOf(services)?.zyl_getTableFormula?.() ?? { formula: '=', format: '' },
  )
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  const save = () => {
    // `formula` and `format` are constants of this render, so closing the panel first doesn't lose
    // the input.
    services.mainPanels.closeOptions('edit')
    // The second `?.` is needed because this command is optional: editors whose tables have no
    // formulas lack it.
    textEditorOf(services)?.zyl_setTableFormula?.(formula, format)
  }
  return (
    <Page title={text('textFormula')}>
      <Rows>
        <TextRow
          title={text('textFormula')}
          value={formula}
          isReplaced
          onChange={next => setFields({ formula: next, format })}
        />
        <TextRow
          title={text('textNumberFormat')}
          placeholder="#,##0.00"
          value={format}
          onChange={next => setFields({ formula, format: next })}
        />
      </Rows>
      <div className="page-buttons">
        <TextButton isMain text={text('textDone')} onClick={save} />
      </div>
    </Page>
  )
}
