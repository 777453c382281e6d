import type { zyl_CImgProperty } from '../../../../../../engine/common/drawing/control/interface-records'
import { WrapKind } from '../../../../../../engine/word/text/floating/paragraph-drawing'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { OptionList, Row, Rows, SwitchRow } from '../../../../common/mobile/ui/rows'
import { DrawingTab } from '../../../../common/mobile/view/drawings/drawing-pages'
import { useSelectedDrawings } from '../../../../common/mobile/view/drawings/selected-drawings'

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

/** For selected pictures and shapes. */
export function DrawingPage() {
  const { translation } = useServices()
  const pages = usePages()
  const drawings = useSelectedDrawings()
  const wrap = drawings && wrapStyleOf(drawings.described.value)
  return (
    <>
      <Rows>
        <Row
          title={translation.t('Edit.textWrap')}
          value={wrap && translation.t(`Edit.${wrapStyles[wrap].text}`)}
          opensPage
          onClick={() => pages.open(<WrapPage />)}
        />
      </Rows>
      <DrawingTab />
    </>
  )
}

function WrapPage() {
  const { translation } = useServices()
  const drawings = useSelectedDrawings()
  const text = (name: string) => translation.t(`Edit.${name}`)
  if (!drawings) return null
  const { described, change } = drawings
  const { MoveWithText: movesWithText, AllowOverlap: allowsOverlap } = described.value
  const value = wrapStyleOf(described.value)
  const names = Object.keys(wrapStyles) as WrapStyle[]
  return (
    <Page title={text('textWrap')}>
      <OptionList
        options={names.map(name => ({ value: name, displayValue: text(wrapStyles[name].text) }))}
        value={value}
        onChange={name => name && change(wrapStyles[name].format)}
      />
      {value !== 'inline' && (
        <Rows>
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
