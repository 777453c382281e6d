/*
 * Provides the format tab for selected drawings: text wrapping and size on top, then the chart or
 * the general drawing settings. The selection hook supplies a description of the drawings together
 * with a `change` function, and edits are sent as partial records with just the affected
 * properties. The wrap styles are a table of such records, used in one direction to apply a style
 * and in the other to recognise the current one.
 */
import type { zyl_CImgProperty } from '../../../../../../engine/common/drawing/control/commands/interface-records'
import {
  CDrawingPositionH,
  DrawingAlignH,
  DrawingRelationH,
} from '../../../../../../engine/word/text/floating/drawing-position'
import { WrapKind } from '../../../../../../engine/word/text/floating/paragraph-drawing'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { ChoiceRow, OptionList, Row, Rows, SwitchRow } from '../../../../common/mobile/ui/rows'
import { ChartTab } from '../../../../common/mobile/view/charts/chart-tab'
import { useSelectedChart } from '../../../../common/mobile/view/charts/selected-chart'
import { DrawingTab } from '../../../../common/mobile/view/drawings/drawing-tab'
import { type SelectedDrawings, useSelectedDrawings } from '../../../../common/mobile/view/drawings/selected-drawings'
import { LengthRow } from '../../../../common/mobile/view/text/number-rows'

type DrawingFormat = Partial<zyl_CImgProperty>

/** Ways in which text wraps around a drawing or overlaps it. */
const wrapStyles = {
  inline: { text: 'textInline', format: { IsInline: true } },
  square: { text: 'textSquare', format: { IsInline: false, WrapKind: WrapKind.Square, BehindText: false } },
  tight: { text: 'textTight', format: { IsInline: false, WrapKind: WrapKind.Tight, BehindText: false } },
  through: { text: 'textThrough', format: { IsInline: false, WrapKind: WrapKind.Through, BehindText: false } },
  topAndBottom: {
    text: 'textTopAndBottom',
    format: { IsInline: false, WrapKind: WrapKind.TopAndBottom, BehindText: false },
  },
  front: { text: 'textInFront', format: { IsInline: false, WrapKind: WrapKind.None, BehindText: false } },
  behind: { text: 'textBehind', format: { IsInline: false, WrapKind: WrapKind.None, BehindText: true } },
} as const satisfies Readonly<Record<string, { readonly text: string; readonly format: DrawingFormat }>>

type WrapStyle = keyof typeof wrapStyles

/** Returns the common wrap style of the selected drawings, or undefined if they have different ones. */
function wrapStyleOf({ IsInline, WrapKind: wrap, BehindText }: DrawingFormat): WrapStyle | undefined {
  // Must come first, because the inline style is defined by this flag alone and has no wrap kind
  // to compare.
  if (IsInline) return 'inline'
  // Two styles share the kind `None`, so the position relative to the text decides. Handling them
  // here keeps the search below from always finding `front`.
  if (wrap === WrapKind.None) return BehindText ? 'behind' : 'front'
  const names = Object.keys(wrapStyles) as WrapStyle[]
  // The remaining kinds occur once each, so the first match is the right one: `Tight` passes over
  // `inline` and `square` and gives `tight`. An undefined kind matches nothing and gives
  // undefined.
  return names.find(name => {
    const { format } = wrapStyles[name]
    return 'WrapKind' in format && format.WrapKind === wrap
  })
}

/**
 * Spread into each newly chosen alignment, so the drawing is then aligned to the column whatever
 * its position referred to before. `Align` marks the value as an alignment.
 */
const ofColumn = { RelativeFrom: DrawingRelationH.column, Align: true }

const alignments = [
  [DrawingAlignH.left, 'align-start', 'textAlignLeft'],
  [DrawingAlignH.center, 'align-center', 'textAlignCenter'],
  [DrawingAlignH.right, 'align-end', 'textAlignRight'],
] as const

/** Tab for the format of selected pictures, shapes and charts. */
export function DrawingPage() {
  const { translation } = useServices()
  const pages = usePages()
  const drawings = useSelectedDrawings()
  // Charts get their own tab below the shared rows, and other drawings the general one.
  const isChart = useSelectedChart() !== undefined
  const wrap = drawings && wrapStyleOf(drawings.described.value)
  return (
    <>
      <Rows>
        {drawings?.described.value.CanFloat && (
          <Row
            title={translation.t('Edit.textWrap')}
            value={wrap && translation.t(`Edit.${wrapStyles[wrap].text}`)}
            opensPage
            onClick={() => pages.open(<WrapPage />)}
          />
        )}
        {drawings && <SizeRows drawings={drawings} />}
      </Rows>
      {isChart ? <ChartTab /> : <DrawingTab />}
    </>
  )
}

/** Smallest width and height of a drawing, in mm. */
const leastSize = 1

/** Rows for the width and height. Pictures keep their proportions. */
function SizeRows({ drawings: { described, change } }: { readonly drawings: SelectedDrawings }) {
  const { translation } = useServices()
  const text = (name: string) => translation.t(`Edit.${name}`)
  const { Width: width, Height: height } = described.value
  // The other side is sent along with the changed one. For an image of 40 by 30, a new width of 80
  // gives the factor 2 and a height of 60. For other kinds the factor is 1, so the other side
  // keeps its size. An unknown other side stays undefined.
  const resize = (side: 'Width' | 'Height', size: number, next: number) => {
    const factor = described.kind === 'image' ? next / size : 1
    const other = side === 'Width' ? { Height: height && height * factor } : { Width: width && width * factor }
    change({ ...other, [side]: next })
  }
  // A side without a common size is passed on as undefined, and changes to it are ignored because
  // there is no old size to compute a factor from.
  return (['Width', 'Height'] as const).map(side => {
    const size = side === 'Width' ? width : height
    return (
      <LengthRow
        key={side}
        title={text(`text${side}`)}
        length={size}
        least={leastSize}
        onChange={next => size !== undefined && resize(side, size, next)}
      />
    )
  })
}

function WrapPage() {
  const { translation } = useServices()
  const drawings = useSelectedDrawings()
  const text = (name: string) => translation.t(`Edit.${name}`)
  // The page can still be open when the selection no longer contains a drawing.
  if (!drawings) return null
  const { described, change } = drawings
  // Only the left distance is displayed, but a change sets all four sides to the same value. The
  // default object covers a description without distances.
  const { PositionH: position, Distances: { left: distance } = {} } = described.value
  const { MoveWithText: movesWithText, AllowOverlap: allowsOverlap } = described.value
  // Undefined for drawings with different styles. As that isn't `inline`, the position rows are
  // shown for them too.
  const value = wrapStyleOf(described.value)
  const names = Object.keys(wrapStyles) as WrapStyle[]
  // Choosing a style sends its whole record, so switching from `behind` to `square` also resets
  // `BehindText`. An alignment is marked only if `Align` is true, since the value of a position
  // without it isn't an alignment.
  return (
    <Page title={text('textWrap')}>
      <OptionList
        options={names.map(name => ({ value: name, displayValue: text(wrapStyles[name].text) }))}
        value={value}
        onChange={name => name && change(wrapStyles[name].format)}
      />
      {value !== 'inline' && (
        <Rows>
          <ChoiceRow
            label={text('textAlign')}
            options={alignments.map(([align, icon, name]) => ({ value: align, icon, label: text(name) }))}
            isOn={align => position?.Align === true && position.Value === align}
            onChoose={Value => change({ PositionH: new CDrawingPositionH({ ...ofColumn, Value }) })}
          />
          <LengthRow
            title={text('textDistance')}
            length={distance}
            onChange={next => change({ Distances: { left: next, top: next, right: next, bottom: next } })}
          />
          <SwitchRow
            title={text('textMoveWithText')}
            isOn={movesWithText === true}
            onChange={MoveWithText => change({ MoveWithText })}
          />
          <SwitchRow
            title={text('textAllowOverlap')}
            isOn={allowsOverlap === true}
            onChange={AllowOverlap => change({ AllowOverlap })}
          />
        </Rows>
      )}
    </Page>
  )
}
