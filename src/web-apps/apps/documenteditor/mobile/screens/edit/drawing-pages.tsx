import { observer } from 'mobx-react-lite'
import { c_oZylFill } from '../../../../../../engine/common/base/constants/drawing-codes'
import {
  zyl_CFillSolid,
  zyl_CImgProperty,
  zyl_CShapeFill,
  zyl_CShapeProperty,
  type DrawingOrder,
} from '../../../../../../engine/common/drawing/control/interface-records'
import type { zyl_CColor } from '../../../../../../engine/common/drawing/format/interface-colors'
import { WrapKind } from '../../../../../../engine/word/text/floating/paragraph-drawing'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { OptionList, Row, Rows, SwitchRow } from '../../../../common/mobile/ui/rows'
import { ColorPage } from '../../../../common/mobile/view/colors/color-page'
import { wordEditorOf } from '../../controller/word-document'
import { storeSelectionFormat } from '../../stores/selection-format'
import { paletteColor } from './colors'

type DrawingFormat = Partial<zyl_CImgProperty>

/** How text stands around a drawing, or over it. */
export const wrapStyles = {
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

/** Undefined where several drawings have different ones. */
export function wrapStyleOf({ IsInline, WrapKind: wrap, BehindText }: DrawingFormat): WrapStyle | undefined {
  if (IsInline) return 'inline'
  if (wrap === WrapKind.None) return BehindText ? 'behind' : 'front'
  const names = Object.keys(wrapStyles) as WrapStyle[]
  return names.find(name => {
    const { format } = wrapStyles[name]
    return 'WrapKind' in format && format.WrapKind === wrap
  })
}

const orders: readonly (readonly [DrawingOrder, title: string])[] = [
  ['front', 'textBringToFront'],
  ['forward', 'textBringForward'],
  ['backward', 'textSendBackward'],
  ['back', 'textSendToBack'],
]

function useDrawing() {
  const services = useServices()
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  const change = (fields: DrawingFormat) =>
    wordEditorOf(services)?.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), fields))
  return { services, text, change, drawing: storeSelectionFormat.format?.drawing }
}

/** For selected pictures and shapes. */
export const DrawingPage = observer(function DrawingPage() {
  const { services, text, change, drawing } = useDrawing()
  const pages = usePages()
  if (!drawing) return null
  const { value, kind } = drawing
  const wrap = wrapStyleOf(value)
  const fill = value.ShapeProperties?.fill?.fill
  const color = fill instanceof zyl_CFillSolid ? fill.color : undefined
  const paint = (chosen: zyl_CColor | undefined) => {
    const solid = Object.assign(new zyl_CFillSolid(), { color: chosen })
    const next = Object.assign(
      new zyl_CShapeFill(),
      chosen ? { type: c_oZylFill.FILL_TYPE_SOLID, fill: solid } : { type: c_oZylFill.FILL_TYPE_NOFILL },
    )
    change({ ShapeProperties: Object.assign(new zyl_CShapeProperty(), { fill: next }) })
  }
  const chooseFill = () =>
    pages.open(
      <ColorPage
        hasNone
        title={text('textFill')}
        getColor={() => paletteColor(color && [color.r, color.g, color.b], 'transparent')}
        onChange={paint}
      />,
    )
  const remove = () => {
    services.mainPanels.closeOptions('edit')
    wordEditorOf(services)?.zyl_removeSelectedDrawings()
  }
  return (
    <>
      <Rows>
        <Row
          title={text('textWrap')}
          value={wrap && text(wrapStyles[wrap].text)}
          opensPage
          onClick={() => pages.open(<WrapPage />)}
        />
        {kind === 'shape' && <Row title={text('textFill')} opensPage onClick={chooseFill} />}
      </Rows>
      {wrap !== 'inline' && (
        <Rows title={text('textArrange')}>
          {orders.map(([order, title]) => (
            <Row key={order} title={text(title)} onClick={() => change({ Order: order })} />
          ))}
        </Rows>
      )}
      <Rows>
        <Row title={text('textDelete')} onClick={remove} />
      </Rows>
    </>
  )
})

const WrapPage = observer(function WrapPage() {
  const { text, change, drawing } = useDrawing()
  const value = drawing && wrapStyleOf(drawing.value)
  const names = Object.keys(wrapStyles) as WrapStyle[]
  return (
    <Page title={text('textWrap')}>
      <OptionList
        options={names.map(name => ({ value: name, displayValue: text(wrapStyles[name].text) }))}
        value={value}
        onChange={name => name && change(wrapStyles[name].format)}
      />
      {drawing && value !== 'inline' && (
        <Rows>
          <SwitchRow
            title={text('textMoveWithText')}
            isOn={drawing.value.MoveWithText === true}
            onChange={MoveWithText => change({ MoveWithText })}
          />
          <SwitchRow
            title={text('textAllowOverlap')}
            isOn={drawing.value.AllowOverlap === true}
            onChange={AllowOverlap => change({ AllowOverlap })}
          />
        </Rows>
      )}
    </Page>
  )
})
