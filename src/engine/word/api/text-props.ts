import { CDrawingRgbColor, rgbColor } from '../../common/drawing/format/colors'
import { requestFor, type TextProperty, type TextPropertyValue } from '../blocks/text-properties'
import { CDocColor } from '../text/props/doc-color'
import { CRunProps, HighlightNone, type RunPropsRequest } from '../text/props/run-props'
import { changedRunProps } from '../text/run/run-formatting'
import { ApiObject, choiceOf, colorPartsOf, asNumber } from './api-object'
import { scriptEditing } from './script-change'

/** Called when a script changes formatting. Returns false if the change is refused. */
export type TextPropsOwner = (request: RunPropsRequest, props: Readonly<CRunProps>) => boolean

const highlights: Readonly<Record<string, readonly [number, number, number]>> = {
  black: [0, 0, 0],
  blue: [0, 0, 255],
  cyan: [0, 255, 255],
  green: [0, 255, 0],
  magenta: [255, 0, 255],
  red: [255, 0, 0],
  yellow: [255, 255, 0],
  white: [255, 255, 255],
  darkBlue: [0, 0, 139],
  darkCyan: [0, 139, 139],
  darkGreen: [0, 100, 0],
  darkMagenta: [128, 0, 128],
  darkRed: [139, 0, 0],
  darkYellow: [128, 128, 0],
  darkGray: [169, 169, 169],
  lightGray: [211, 211, 211],
}

/** Returns the formatting for the name of a highlight colour, or undefined for other names. */
export function highlightRequest(name: unknown): RunPropsRequest | undefined {
  const isInDrawing = scriptEditing().kind !== 'word'
  if (name === 'none') return isInDrawing ? { HighlightColor: null } : { Highlight: HighlightNone }
  const parts = choiceOf(highlights, name)
  if (!parts) return undefined
  const [r, g, b] = parts
  return isInDrawing ? { HighlightColor: rgbColor(r, g, b) } : { Highlight: new CDocColor({ r, g, b, Auto: false }) }
}

/** Returns the name of the highlight colour, or "none" without a highlight. Undefined if the colour has no name. */
function highlightName({ Highlight, HighlightColor }: Readonly<CRunProps>): string | undefined {
  const color = HighlightColor?.color
  const highlight = scriptEditing().kind === 'word' ? Highlight : color
  if (!highlight || highlight === HighlightNone) return 'none'
  const shown =
    highlight instanceof CDrawingRgbColor
      ? [highlight.R, highlight.G, highlight.B]
      : 'r' in highlight
        ? [highlight.r, highlight.g, highlight.b]
        : []
  return Object.entries(highlights).find(([, parts]) => parts.every((part, i) => part === shown[i]))?.[0]
}

interface Row {
  readonly property: TextProperty
  /** Returns the value for the arguments of a script, or undefined if they aren't allowed. */
  read(...values: readonly unknown[]): TextPropertyValue | undefined
  get(props: Readonly<CRunProps>): unknown
}

const flag = (property: TextProperty, field: 'Bold' | 'Italic' | 'Underline' | 'Strikeout'): Row => ({
  property,
  read: value => (typeof value === 'boolean' ? value : undefined),
  get: props => props[field],
})

const rows: Readonly<Record<string, Row>> = {
  Bold: flag('bold', 'Bold'),
  Italic: flag('italic', 'Italic'),
  Underline: flag('underline', 'Underline'),
  Strikeout: flag('strikeout', 'Strikeout'),
  /** Font size in points. */
  FontSize: {
    property: 'fontSize',
    read: size => ((asNumber(size) ?? 0) > 0 ? asNumber(size) : undefined),
    get: ({ FontSize }) => FontSize,
  },
  FontFamily: {
    property: 'fontName',
    read: name => (typeof name === 'string' && name !== '' ? name : undefined),
    get: ({ RFonts }) => RFonts.Latin?.Name,
  },
  /** Text colour as red, green and blue. If a fourth argument is true, the colour is automatic. */
  Color: {
    property: 'color',
    read: (red, green, blue, isAutomatic) => (isAutomatic === true ? null : colorPartsOf(red, green, blue)),
    get: ({ Color }) => Color && (Color.Auto ? 'auto' : [Color.r, Color.g, Color.b]),
  },
}

/** Text formatting, for scripts. */
export class ApiTextPr extends ApiObject {
  protected readonly kindName = 'textPr'
  props: Readonly<CRunProps>
  private readonly owner: TextPropsOwner

  constructor(props: Readonly<CRunProps> = new CRunProps(), owner: TextPropsOwner = () => true) {
    super({})
    this.props = props
    this.owner = owner
  }

  /** Changes the formatting, unless the change is refused. */
  apply(request: RunPropsRequest | undefined): this {
    const next = request && changedRunProps(this.props, request)
    if (next && this.owner(request, next)) this.props = next
    return this
  }

  SetHighlight(name: unknown): this {
    return this.apply(highlightRequest(name))
  }

  GetHighlight(): string | undefined {
    return highlightName(this.props)
  }
}

for (const [name, { property, read, get }] of Object.entries(rows)) {
  Object.defineProperties(ApiTextPr.prototype, {
    [`Set${name}`]: {
      value(this: ApiTextPr, ...values: readonly unknown[]): ApiTextPr {
        const value = read(...values)
        return value === undefined ? this : this.apply(requestFor(property, value))
      },
    },
    [`Get${name}`]: {
      value(this: ApiTextPr): unknown {
        return get(this.props) ?? null
      },
    },
  })
}
