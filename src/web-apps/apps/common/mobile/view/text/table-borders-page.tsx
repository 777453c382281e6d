/*
 * Lets the user pick which borders the selected table cells have and what those lines look like.
 * The page reads the current lines from the editor on each render and lights up the buttons that
 * match them. A button goes through `choose`, a new width or colour through `changeLook`, and both
 * end in `draw`, which sends the change to the editor. Widths are points on this page and
 * millimetres in the editor, so they are converted on the way in and on the way out.
 */
import { observable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { millimetresPerPoint } from '../../../../../../engine/common/base/constants/units'
import type { TableLinesFormat } from '../../../../../../engine/word/tables/table-format'
import type { ColorValue } from '../../../../../../engine/word/blocks/text-properties'
import type { CellLine } from '../../../../../../engine/word/tables/cell-lines'
import { useServices } from '../../services/services-context'
import { Page, usePages } from '../../ui/pages'
import { ChoiceRow, Row, Rows, StepperRow } from '../../ui/rows'
import { numberText } from '../../utils/number-text'
import { ColorPage } from '../colors/color-page'
import { textEditorOf } from './text-editor'
import { storeSelectionFormat } from './selection-format'
import { paletteColor, textColor } from './colors'

const outside: readonly CellLine[] = ['left', 'top', 'right', 'bottom']
const inside: readonly CellLine[] = ['horizontal', 'vertical']

/** Buttons for the borders, in the same rows as on the page. */
const choices: readonly (readonly (readonly [icon: string, text: string, lines: readonly CellLine[]])[])[] = [
  [
    ['border-none', 'textNoBorder', []],
    ['border-all', 'textAllBorders', [...outside, ...inside]],
    ['border-outside', 'textOutsideBorders', outside],
    ['border-inside', 'textInsideBorders', inside],
  ],
  [
    ['border-top', 'textTopBorder', ['top']],
    ['border-bottom', 'textBottomBorder', ['bottom']],
    ['border-start', 'textLeftBorder', ['left']],
    ['border-end', 'textRightBorder', ['right']],
    ['border-horizontal', 'textInsideHorizontalBorder', ['horizontal']],
    ['border-vertical', 'textInsideVerticalBorder', ['vertical']],
  ],
]

/** Line widths that the user can choose, in points. */
const widths = [0.25, 0.5, 0.75, 1, 1.5, 2.25, 3, 4.5, 6]

interface LineLook {
  readonly color: ColorValue
  /** Line width in points. */
  readonly width: number
}

/**
 * Look of the first line drawn in cells that have no borders, as long as the user hasn't picked a
 * width or colour.
 */
const usualLook: LineLook = { color: [0, 0, 0], width: 0.5 }

/**
 * Page for the borders of the selected cells. A new width or colour applies to the existing borders and to those that
 * are drawn next.
 */
export const TableBordersPage = observer(function TableBordersPage() {
  const services = useServices()
  const pages = usePages()
  // Remembers the last picked look while the page is mounted. It is needed when the cells have no
  // line to read a look from.
  const [chosen] = useState(() => observable.box(usualLook, { deep: false }))
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  // Without a format, an editor or an answer from it, this falls back to `noLines`, so callers can
  // read both fields without checks.
  const linesNow = () => (storeSelectionFormat.format && textEditorOf(services)?.zyl_getTableLines()) ?? noLines
  const lookNow = (): LineLook => {
    const { first } = linesNow()
    // An existing line takes precedence over the remembered look, so new borders match those
    // already in the cells.
    return first ? { color: first.color, width: first.width / millimetresPerPoint } : chosen.get()
  }
  const { drawn } = linesNow()
  /** Draws the given lines, or removes them if there is no colour. */
  const draw = (lines: readonly CellLine[], { color, width }: LineLook) => {
    const value = { lines, color, width: width * millimetresPerPoint }
    textEditorOf(services)?.zyl_setTableProperty('borders', value)
  }
  // A button for a single line works as a toggle: pressing "top" while the top line is drawn
  // removes it. Buttons for several lines draw them again with the current look, even if they are
  // all there.
  const choose = (lines: readonly CellLine[]) => {
    const look = lookNow()
    const none = { ...look, color: null }
    // The empty list belongs to the "no border" button, so it has to be turned into all six lines
    // for the removal.
    if (lines.length === 0) draw([...outside, ...inside], none)
    else draw(lines, lines.length === 1 && isDrawnSo(drawn, lines) ? none : look)
  }
  // The whole look is applied, not just the changed part. If the first line is 0.5 pt and another
  // is 3 pt, choosing a colour also makes both 0.5 pt.
  const changeLook = (change: Partial<LineLook>) => {
    const look = { ...lookNow(), ...change }
    chosen.set(look)
    // Lines whose state is anything but `true` are left out, so a new look doesn't add borders. If
    // none remain, the look is only remembered.
    const lines = Array.from(linesNow().drawn).flatMap(([line, isDrawn]) => (isDrawn === true ? [line] : []))
    if (lines.length > 0) draw(lines, look)
  }
  const stepWidth = (isMore: boolean) => {
    const { width } = lookNow()
    // The margin of 0.01 absorbs rounding from the conversion to millimetres and back. A width
    // read as 0.9999 steps up to 1.5, not to 1 again. A width of 0.6, which isn't in the list,
    // goes to 0.75 or 0.5. At either end nothing is found and the width stays.
    const next = isMore ? widths.find(other => other > width + 0.01) : widths.findLast(other => other < width - 0.01)
    if (next !== undefined) changeLook({ width: next })
  }
  const chooseColor = () =>
    pages.open(
      <ColorPage
        title={text('textColor')}
        getColor={() => paletteColor(lookNow().color)}
        onChange={color => color && changeLook({ color: textColor(color) })}
      />,
    )
  return (
    <Page title={text('textBorders')}>
      <Rows>
        {choices.map((row, index) => (
          <ChoiceRow
            key={index}
            label={text('textBorders')}
            options={row.map(([icon, name, lines]) => ({ icon, label: text(name), value: lines }))}
            isOn={lines => isDrawnSo(drawn, lines)}
            onChoose={choose}
          />
        ))}
      </Rows>
      <Rows>
        <StepperRow
          title={text('textLineWidth')}
          value={`${numberText(Math.round(lookNow().width * 100) / 100)} pt`}
          onStep={stepWidth}
        />
        <Row title={text('textColor')} opensPage onClick={chooseColor} />
      </Rows>
    </Page>
  )
})

const noLines: TableLinesFormat = { drawn: new Map(), first: undefined }

/**
 * Whether all the given lines are drawn. For an empty list, whether no line is drawn at all. Lines that the selection
 * can't have, such as those between cells, don't count.
 */
function isDrawnSo(drawn: TableLinesFormat['drawn'], lines: readonly CellLine[]): boolean {
  const isWanted = lines.length > 0
  const states = Array.from(drawn).flatMap(([line, isDrawn]) => (isWanted && !lines.includes(line) ? [] : [isDrawn]))
  // `every` is true for an empty array, so the length check keeps buttons off when none of their
  // lines exist. With left drawn and top not, the list of both gives `[true, false]` and the
  // result is false; the empty list also gives false, because left is drawn.
  return states.length > 0 && states.every(isDrawn => isDrawn === isWanted)
}
