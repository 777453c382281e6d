/*
 * Draws borders around and between the selected cells and shows which sets of lines are already
 * there. Style and colour are state of the page: choosing them changes no cell, and they take
 * effect with the next tap on a set of lines. The lines present are read from the editor on each
 * render and serve two purposes, to mark the buttons and to decide whether a tap removes a line.
 * On mirrored sheets the lines are swapped before they reach the buttons, so marking and drawing
 * agree.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { BorderLine } from '../../../../../../engine/cell/editor/commands/format-commands'
import type { DrawnBorders } from '../../../../../../engine/cell/editor/selection-borders'
import { type BorderSide, BorderStyle } from '../../../../../../engine/cell/format/cell-border'
import {
  areCellColorsEqual,
  type CellColor,
  cellColorFromInterface,
} from '../../../../../../engine/cell/format/cell-colors'
import { zyl_CColor } from '../../../../../../engine/common/drawing/format/interface-colors'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { ChoiceRow, OptionList, Row, Rows } from '../../../../common/mobile/ui/rows'
import { ThemeColor } from '../../../../common/mobile/utils/theme-color'
import { spreadsheetOf } from '../../controller/spreadsheet'
import { storeCellSettings } from '../../stores/cell-settings'
import { ColorPage } from '../../../../common/mobile/view/colors/color-page'

/**
 * Sides are named by reading direction, not as left and right, which is why BordersPage swaps some
 * of them on mirrored sheets.
 */
const outside: readonly BorderLine[] = ['start', 'top', 'end', 'bottom']
/**
 * These lines lie between cells, so a selection may lack them. isDrawnSo() takes that into
 * account.
 */
const inside: readonly BorderLine[] = ['horizontal', 'vertical']

/** Offered sets of border lines, in rows as on the page. */
const choices: readonly (readonly (readonly [icon: string, text: string, lines: readonly BorderLine[]])[])[] = [
  [
    ['border-none', 'textNoBorder', []],
    ['border-all', 'textAllBorders', [...outside, ...inside]],
    ['border-outside', 'textOutsideBorders', outside],
    ['border-inside', 'textInsideBorders', inside],
  ],
  [
    ['border-bottom', 'textBottomBorder', ['bottom']],
    ['border-top', 'textTopBorder', ['top']],
    ['border-start', 'textLeftBorder', ['start']],
    ['border-end', 'textRightBorder', ['end']],
  ],
  [
    ['border-vertical', 'textInsideVerticalBorder', ['vertical']],
    ['border-horizontal', 'textInsideHorizontalBorder', ['horizontal']],
    ['border-diagonal-up', 'textDiagonalUpBorder', ['diagonalUp']],
    ['border-diagonal-down', 'textDiagonalDownBorder', ['diagonalDown']],
  ],
]

/** Lines that change places on sheets whose columns run from right to left. */
const mirrored: Partial<Record<BorderLine, BorderLine>> = {
  start: 'end',
  end: 'start',
  diagonalUp: 'diagonalDown',
  diagonalDown: 'diagonalUp',
}

/**
 * Styles that the user can choose. The texts are names of translations, used by both the row on
 * the main page and the list.
 */
const styles = [
  { value: BorderStyle.thin, text: 'textThin' },
  { value: BorderStyle.medium, text: 'textMedium' },
  { value: BorderStyle.thick, text: 'textThick' },
  { value: BorderStyle.double, text: 'textDouble' },
  { value: BorderStyle.dashed, text: 'textDashed' },
  { value: BorderStyle.dotted, text: 'textDotted' },
] as const

/**
 * Page for cell borders. A tap draws lines in the chosen style and colour, or removes a single line that already has
 * this style and colour.
 */
export const BordersPage = observer(function BordersPage() {
  const services = useServices()
  const pages = usePages()
  // The page starts with a thin line and a new colour, whatever borders the selection has.
  const [style, setStyle] = useState<BorderStyle>(BorderStyle.thin)
  const [color, setColor] = useState(() => new zyl_CColor())
  const text = (name: string) => services.translation.t(`View.Edit.${name}`)
  // Reading the format makes the observer render again when it changes, and so the lines are
  // fetched anew. Without a format or a spreadsheet, the empty map is used.
  const drawn = (storeCellSettings.format && spreadsheetOf(services)?.zyl_getDrawnBorders()) ?? noLines
  const isMirrored = spreadsheetOf(services)?.zyl_getSheetViewSetting('rightToLeft')
  // Icon and label stay, only the lines change. On a mirrored sheet the button for the left border
  // draws 'end', while 'top' has no entry in the map and remains 'top'.
  const shown = (lines: readonly BorderLine[]) => (isMirrored ? lines.map(line => mirrored[line] ?? line) : lines)
  const apply = (lines: readonly BorderLine[]) => {
    // The colour is converted only for the comparison with existing borders. The editor gets the
    // original object.
    const cellColor = cellColorFromInterface(color)
    // A tap removes only a single line, and only if all its sides match. If the top border is thin
    // throughout and thin is chosen in the same colour, the tap sends the style none. If one cell
    // differs, or thick is chosen, the line is drawn over. Sets such as the outside borders are
    // drawn again each time.
    const isThere = lines.length === 1 && drawn.get(lines[0]!)?.every(side => hasLook(side, style, cellColor))
    spreadsheetOf(services)?.zyl_setCellProperty('borders', { lines, style: isThere ? BorderStyle.none : style, color })
  }
  // The current style is looked up to get its text for the row. A style outside the list would
  // leave the value of the row empty.
  const chosen = styles.find(({ value }) => value === style)
  const chooseColor = () =>
    pages.open(
      <ColorPage
        title={text('textColor')}
        getColor={() => ThemeColor.getPaletteValue(color)}
        onChange={next => next && setColor(next)}
      />,
    )
  return (
    <Page title={text('textBorders')}>
      <Rows>
        {choices.map((row, index) => (
          <ChoiceRow
            key={index}
            label={text('textBorders')}
            options={row.map(([icon, name, lines]) => ({ icon, label: text(name), value: shown(lines) }))}
            isOn={lines => isDrawnSo(drawn, lines)}
            onChoose={apply}
          />
        ))}
      </Rows>
      <Rows>
        <Row
          title={text('textBorderStyle')}
          value={chosen && text(chosen.text)}
          opensPage
          onClick={() => pages.open(<BorderStylePage current={style} onChange={setStyle} />)}
        />
        <Row title={text('textColor')} opensPage onClick={chooseColor} />
      </Rows>
    </Page>
  )
})

/**
 * One shared map for all renders. Given this map, isDrawnSo() marks the button for no border,
 * because every() is true for an empty list.
 */
const noLines: DrawnBorders = new Map()

/**
 * Whether all given lines are drawn, apart from lines that the selection can't have, such as those between cells. If
 * the list is empty, returns whether no lines are drawn.
 */
function isDrawnSo(drawn: DrawnBorders, lines: readonly BorderLine[]): boolean {
  if (lines.length === 0) return Array.from(drawn.values()).every(sides => sides.every(side => !side))
  // Lines without an entry are skipped. If the map has only the four outer lines, the button for
  // all borders is judged by those four and not by its six.
  const sidesOfLines = lines.flatMap(line => (drawn.has(line) ? [drawn.get(line)!] : []))
  // The check of the length is needed because every() is true for an empty list. Without it, the
  // inside borders would appear as drawn in a selection that has none.
  return sidesOfLines.length > 0 && sidesOfLines.every(sides => sides.every(side => side))
}

/**
 * A side that is undefined has no style and so never matches.
 */
function hasLook(side: Readonly<BorderSide> | undefined, style: BorderStyle, color: CellColor): boolean {
  return side?.style === style && areCellColorsEqual(side.color, color)
}

interface BorderStylePageProps {
  readonly current: BorderStyle
  readonly onChange: (style: BorderStyle) => void
}

function BorderStylePage({ current, onChange }: BorderStylePageProps) {
  const { translation } = useServices()
  const { back } = usePages()
  // Reports the style before going back, so the main page already has it when it reappears. One
  // tap is enough, as there is nothing else to set here.
  const choose = (style: BorderStyle) => {
    onChange(style)
    back()
  }
  return (
    <Page title={translation.t('View.Edit.textBorderStyle')}>
      <OptionList
        options={styles.map(({ value, text }) => ({
          value: value as BorderStyle,
          displayValue: translation.t(`View.Edit.${text}`),
        }))}
        value={current}
        onChange={choose}
      />
    </Page>
  )
}
