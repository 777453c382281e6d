import type { CDrawingTheme } from '../drawing/format/theme'
import { FontSlot, type FontRecord, type TextFonts } from '../libfont/font-types'
import { fontOfSlot } from '../libfont/slot-fonts'
import type { Point } from './matrix-2d'
import type { PageArea, RendererKind } from './renderer-base'

/** Font in the form that a native host expects. If the index is -1, the host finds the font by its name. */
interface NativeFont extends Readonly<FontRecord> {
  readonly index: number
}

interface NamedFont {
  readonly name: string
  readonly index: number
}

const byName = -1
const noFont: NamedFont = { name: '', index: byName }

/**
 * Graphics state that drawing code expects from a renderer inside a native host. The host itself draws. `host` is its
 * graphics object, created by a global function of the host unless the caller passes one.
 */
export class NativeGraphics {
  readonly kind: RendererKind = 'native'
  readonly host: unknown
  width = 0
  height = 0
  widthMm = 0
  heightMm = 0
  widthPixels = 0
  heightPixels = 0
  readonly dpiX = 96
  readonly dpiY = 96
  scaleX = 1
  scaleY = 1
  pathPoints: Point[] | undefined = undefined
  clipRect: PageArea | undefined = undefined
  textProps: TextFonts | undefined = undefined
  slots = { Latin: noFont, EastAsia: noFont, CS: noFont, HAnsi: noFont }
  /** Font that was set last. */
  font: NativeFont | undefined = undefined

  constructor(host: unknown = createHostGraphics()) {
    this.host = host
  }

  /** Sets the text properties. If `theme` is given, references to its fonts are replaced with font names. */
  setTextProps(props: TextFonts, theme?: CDrawingTheme): void {
    this.textProps = props
    const nameOf = (name = ''): NamedFont => {
      return { name: theme ? theme.props.fontScheme.resolveFontName(name) : name, index: byName }
    }
    const { Latin, EastAsia, CS, HAnsi } = props.RFonts ?? {}
    this.slots = {
      Latin: nameOf(Latin?.Name),
      EastAsia: nameOf(EastAsia?.Name),
      CS: nameOf(CS?.Name),
      HAnsi: nameOf(HAnsi?.Name),
    }
  }

  setFontSlot(slot: FontSlot, scale?: number): void {
    const { slots, textProps = {} } = this
    const { Latin, EastAsia, CS, HAnsi } = slots
    const named =
      slot === FontSlot.Latin ? Latin : slot === FontSlot.CS ? CS : slot === FontSlot.EastAsia ? EastAsia : HAnsi
    this.setFont({ ...fontOfSlot(textProps, slot, scale), ...named })
  }

  setFont(font: NativeFont): void {
    this.font = font
  }
}

function createHostGraphics(): unknown {
  const create: unknown = Reflect.get(globalThis, 'CreateEmbedObject')
  return typeof create === 'function' ? Reflect.apply(create, undefined, ['CGraphicsEmbed']) : undefined
}
