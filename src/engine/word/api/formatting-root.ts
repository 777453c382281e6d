import { ScriptObject } from '../../common/scripting/script-object'
import { type ApiFill, type ApiSchemeColor, type ApiStroke, fillCalls } from './fill'
import { ApiTextPr } from './text-props'

/**
 * Functions of `Api` in all editors that create formatting for texts and drawings. Scripts pass it to other functions.
 */
export abstract class FormattingApi extends ScriptObject {
  CreateTextPr(): ApiTextPr {
    return new ApiTextPr()
  }

  CreateSchemeColor(name?: unknown): ApiSchemeColor {
    return fillCalls.CreateSchemeColor(name)
  }

  CreateSolidFill(color?: unknown, green?: unknown, blue?: unknown): ApiFill | null {
    return fillCalls.CreateSolidFill(color, green, blue)
  }

  CreateNoFill(): ApiFill {
    return fillCalls.CreateNoFill()
  }

  CreateStroke(width?: unknown, fill?: unknown): ApiStroke {
    return fillCalls.CreateStroke(width, fill)
  }
}
