/*
 * Shows what can be done with the table at the cursor: actions on its rows, columns and cells,
 * then its look. TablePage takes the table from the selection store and opens further pages for
 * splitting, formulas, styles, cell colour and borders. Changes go to the editor as commands, and
 * the switches show what the store then holds. The pages for splitting and formulas differ: they
 * collect input in local state and send it when their button is tapped.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { TableFormat } from '../../../../../../engine/word/tables/table-format'
import type { TableLookPart } from '../../../../../../engine/word/tables/table-properties'
import type { WordEditor } from '../../../../../../engine/word/editor/word-editor'
import { Jc } from '../../../../../../engine/word/text/props/paragraph-props'
import { TableLayout } from '../../../../../../engine/word/text/props/table-props'
import { useServices } from '../../../../common/mobile/services/services-context'
import { TextButton } from '../../../../common/mobile/ui/buttons'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { ChoiceRow, Row, Rows, SwitchRow, TextRow } from '../../../../common/mobile/ui/rows'
import { ColorPage } from '../../../../common/mobile/view/colors/color-page'
import { wordEditorOf } from '../../controller/word-document'
import { storeSelectionFormat } from '../../stores/selection-format'
import { CountRow } from '../number-rows'
import { TableStyles } from '../table-styles'
import { paletteColor, textColor } from './colors'
import { TableBordersPage } from './table-borders-page'

/**
 * One row of the list of actions. The title is a translation key without its "Edit." prefix, and
 * also serves as the React key, so it has to be unique in the list.
 */
interface TableAction {
  readonly title: string
  /**
   * Left out for an action that is offered for any table. It is asked at render, with the format
   * of the current table.
   */
  readonly isOffered?: (table: TableFormat) => boolean
  /**
   * Gets an editor that exists; the caller checks for that first.
   */
  readonly run: (editor: WordEditor) => void
}

/** What can be done with rows, columns and cells. */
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
 * The first item of a pair is both the key into the look of the table and the argument of the
 * command, while the second is a translation key.
 */
const lookParts: readonly (readonly [TableLookPart, title: string])[] = [
  ['FirstRow', 'textFirstRow'],
  ['LastRow', 'textLastRow'],
  ['BandedRows', 'textBandedRows'],
  ['FirstColumn', 'textFirstColumn'],
  ['LastColumn', 'textLastColumn'],
  ['BandedColumns', 'textBandedColumns'],
]

/**
 * Renders nothing once the cursor has left the table. The hooks stand before that return, so their
 * order is the same either way. The switch for fitting content is on for any layout but Fixed, so
 * a table without a layout of its own counts as fitting its content.
 */
export const TablePage = observer(function TablePage() {
  const services = useServices()
  const pages = usePages()
  const { table } = storeSelectionFormat.format ?? {}
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  // Looks the editor up at the time of a tap rather than at render. It may be undefined, hence the
  // optional calls.
  const editor = () => wordEditorOf(services)
  if (!table) return null
  const alignments = [
    { value: Jc.Left, icon: 'align-start', label: text('textAlignLeft') },
    { value: Jc.Center, icon: 'align-center', label: text('textAlignCenter') },
    { value: Jc.Right, icon: 'align-end', label: text('textAlignRight') },
  ]
  // The colour is read from the store at each call instead of from the table of this render,
  // because the colour page stays open while its own changes alter the format. The page may also
  // hand back no colour, which hasNone permits.
  const chooseBackground = () =>
    pages.open(
      <ColorPage
        hasNone
        title={text('textCellColor')}
        getColor={() => paletteColor(storeSelectionFormat.format?.table?.background, 'transparent')}
        onChange={color => editor()?.zyl_setTableProperty('background', textColor(color))}
      />,
    )
  // Does nothing while there is no editor, so that the actions themselves needn't check.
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
        <Row title={text('textFormula')} opensPage onClick={() => pages.open(<FormulaPage />)} />
      </Rows>
      <Rows>
        <Row title={text('textTableStyle')} opensPage onClick={() => pages.open(<TableStylePage />)} />
        <Row title={text('textCellColor')} opensPage onClick={chooseBackground} />
        <Row title={text('textBorders')} opensPage onClick={() => pages.open(<TableBordersPage />)} />
        <ChoiceRow
          label={text('textAlign')}
          options={alignments}
          isOn={alignment => table.alignment === alignment}
          onChoose={alignment => editor()?.zyl_setTableProperty('alignment', alignment)}
        />
        <SwitchRow
          title={text('textTextAround')}
          isOn={table.hasTextAround}
          onChange={isOn => editor()?.zyl_setTableProperty('hasTextAround', isOn)}
        />
        <SwitchRow
          title={text('textRepeatHeading')}
          isOn={table.repeatsHeading}
          onChange={isOn => editor()?.zyl_setTableProperty('repeatsHeading', isOn)}
        />
        <SwitchRow
          title={text('textFitContent')}
          isOn={table.props.TableLayout !== TableLayout.Fixed}
          onChange={isOn => editor()?.zyl_setTableProperty('fitsContent', isOn)}
        />
      </Rows>
    </>
  )
})

/**
 * Reads the table from the store by itself, since it is opened as a page of its own and gets no
 * props from TablePage. If the cursor leaves the table while the page is open, the switches show
 * off and no style is marked.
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
            onChange={isOn => wordEditorOf(services)?.zyl_setTableLook(part, isOn)}
          />
        ))}
      </Rows>
      <TableStyles
        title={text('textStyle')}
        value={table?.styleName}
        onChange={name => wordEditorOf(services)?.zyl_setTableStyle(name)}
      />
    </Page>
  )
})

/**
 * Upper limit for columns and for rows, each on its own: 20 by 20 can be chosen.
 */
const mostParts = 20

function SplitCellPage() {
  const services = useServices()
  const { back } = usePages()
  // With the initial 2 columns and 1 row, a tap on the button at once splits the cell into two
  // side by side.
  const [columns, setColumns] = useState(2)
  const [rows, setRows] = useState(1)
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  // The command takes columns before rows; swapping them would still compile, as both are numbers.
  // Going back afterwards returns to the page from which this one was opened.
  const split = () => {
    wordEditorOf(services)?.zyl_splitTableCell(columns, rows)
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

/** Computes in the cell with the cursor. */
function FormulaPage() {
  const services = useServices()
  // The function runs at the first render only, so the fields start from the formula of the cell
  // and later changes of the selection don't overwrite what the user types. Without a formula to
  // read, the field starts with the equals sign. Both fields share one object, so a change of one
  // has to pass the other along.
  const [{ formula, format }, setFields] = useState(
    () => wordEditorOf(services)?.zyl_getTableFormula() ?? { formula: '=', format: '' },
  )
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  // Closes the panel first and then changes the document, the same order that the link form keeps
  // because a change opens the keyboard again.
  const save = () => {
    services.mainPanels.closeOptions('edit')
    wordEditorOf(services)?.zyl_setTableFormula(formula, format)
  }
  return (
    <Page title={text('textFormula')}>
      <Rows>
        <TextRow title={text('textFormula')} value={formula} onChange={next => setFields({ formula: next, format })} />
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
