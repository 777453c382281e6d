import { defaultLineWidth, CLineSpec } from '../../common/drawing/format/lines'
import { createSchemeColorByName, type CDrawingColor } from '../../common/drawing/format/colors'
import { noFill, solidFill, solidFillFromRgb, type CFillSpec } from '../../common/drawing/format/fills'
import { ApiObject, colorPartsOf, asNumber, textOr } from './api-object'

export class ApiSchemeColor extends ApiObject<Readonly<CDrawingColor>> {
  protected readonly kindName = 'schemeColor'
}

export class ApiFill extends ApiObject<Readonly<CFillSpec>> {
  protected readonly kindName = 'fill'
}

export class ApiStroke extends ApiObject<Readonly<CLineSpec>> {
  protected readonly kindName = 'stroke'
}

/** Functions with which scripts create colours, fills and lines in all editors. */
export const fillCalls = {
  CreateSchemeColor: (name?: unknown): ApiSchemeColor =>
    new ApiSchemeColor(createSchemeColorByName(textOr(name, '')).share()),

  /** Creates a fill from a scheme colour, or from red, green and blue. */
  CreateSolidFill(color?: unknown, green?: unknown, blue?: unknown): ApiFill | null {
    if (color instanceof ApiSchemeColor) return new ApiFill(solidFill(color.element).share())
    const parts = colorPartsOf(color, green, blue)
    return parts ? new ApiFill(solidFillFromRgb(...parts).share()) : null
  },

  CreateNoFill: (): ApiFill => new ApiFill(noFill().share()),

  /** Creates a line. The width is in EMU. */
  CreateStroke(width?: unknown, fill?: unknown): ApiStroke {
    const w = Math.max(0, Math.round(asNumber(width) ?? defaultLineWidth))
    return new ApiStroke(new CLineSpec({ w, fill: fillOr(fill) }).share())
  },
}

/** Returns the fill that a script has given, or no fill if the value isn't one. */
export function fillOr(value: unknown): Readonly<CFillSpec> {
  return value instanceof ApiFill ? value.element : noFill().share()
}

export function strokeOr(value: unknown): Readonly<CLineSpec> {
  return value instanceof ApiStroke ? value.element : fillCalls.CreateStroke(0).element
}
