/*
 * Offers border choices that act as buttons, with a line width and a colour to draw them in. Width
 * and colour are state of this page and reach the document when a border choice is tapped, through
 * the 'borders' table property. The choices never show as on, because they don't reflect the
 * borders that the cells have.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { ColorValue } from '../../../../../../engine/word/editor/text-commands'
import type { CellLine } from '../../../../../../engine/word/tables/cell-lines'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { ChoiceRow, Row, Rows, StepperRow } from '../../../../common/mobile/ui/rows'
import { ColorPage } from '../../../../common/mobile/view/colors/color-page'
import { wordEditorOf } from '../../controller/word-document'
import { paletteColor, textColor } from './colors'

/**
 * Together with the inside lines these are the six kinds of line that a command can name. "All
 * borders" and "no border" both use the full set.
 */
const outside: readonly CellLine[] = ['left', 'top', 'right', 'bottom']
const inside: readonly CellLine[] = ['horizontal', 'vertical']

/** In rows as they stand on the page. */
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

/** In points. */
const widths = [0.25, 0.5, 0.75, 1, 1.5, 2.25, 3, 4.5, 6] as const
/**
 * Must be one of the widths above, because its index is where the stepper starts: 1 pt stands at
 * index 3.
 */
const usualWidth = 1
const millimetresPerPoint = 25.4 / 72

/** A tap draws lines of the selected cells in the width and colour that are chosen below. */
export const TableBordersPage = observer(function TableBordersPage() {
  const services = useServices()
  const pages = usePages()
  // Index into the widths, not a width. The stepper below keeps it from 0 to 8, so a step up from
  // 6 pt stays at 6 pt.
  const [place, setPlace] = useState(widths.indexOf(usualWidth))
  const [color, setColor] = useState<ColorValue>([0, 0, 0])
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  const points = widths[place] ?? usualWidth
  const draw = (lines: readonly CellLine[]) => {
    // An empty list stands for no border: it becomes all six lines with a null colour, since a
    // command without lines would name nothing to clear.
    const given = lines.length > 0 ? { lines, color } : { lines: [...outside, ...inside], color: null }
    // The command takes millimetres: 2.25 pt becomes 2.25 × 25.4 / 72 = 0.79375.
    wordEditorOf(services)?.zyl_setTableProperty('borders', { ...given, width: points * millimetresPerPoint })
  }
  // An empty choice is ignored, so the state keeps a real colour and null stays reserved for the
  // choice without borders.
  const chooseColor = () =>
    pages.open(
      <ColorPage
        title={text('textColor')}
        getColor={() => paletteColor(color)}
        onChange={next => next && setColor(textColor(next))}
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
            isOn={() => false}
            onChoose={draw}
          />
        ))}
      </Rows>
      <Rows>
        <StepperRow
          title={text('textLineWidth')}
          value={`${points} pt`}
          lessText={text('textLess')}
          moreText={text('textMore')}
          onStep={isMore => setPlace(Math.max(0, Math.min(place + (isMore ? 1 : -1), widths.length - 1)))}
        />
        <Row title={text('textColor')} opensPage onClick={chooseColor} />
      </Rows>
    </Page>
  )
})
