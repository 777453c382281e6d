import type { CBlockContainer } from '../blocks/block-container'
import { cursorPlaceIn, getCurrentParagraph } from '../blocks/container-cursor'
import { acceptsItemsAtCursor } from '../blocks/container-typing'
import { removeSelectedText } from '../blocks/enter-and-delete'
import { isSelectionUse, visitTargets } from '../blocks/container-selection'
import { runAtCursor } from '../text/containers/container-selection'
import { cursorPlace } from '../text/cursor/text-walk'
import type { ParagraphItem } from '../text/item-contract'
import { moveCursorTo } from '../text/paragraph/content-correction'
import { isItemParent, runsOf } from '../text/paragraph/paragraph-content'
import type { CRunProps } from '../text/props/run-props'
import { changedRunProps } from '../text/run/run-formatting'
import { CEquation, createEquation, equationJustification } from './equation'
import { setEquationInline } from './equation-display'
import { CMathInsertItem, insertMath } from './math-insert-item'
import { MathJustification } from './math-kinds'
import { registerEquationTools } from './math-seams'
import type { CMathObject } from './objects/math-object'
import { applyObjectInfo } from './objects/menu-changes'
import { infoOf, type MathObjectInfo } from './objects/menu-values'
import { applyMathMenuProps, describeArgument, type ArgumentFormat } from './slot/argument-size'
import { findOperator } from './slot/operator-breaks'
import { slotOf } from './slot/slot-cursor'
import { isObject } from './slot/slot-layout'
import { convertEquation, convertEquationSelection } from './text-forms/equation-conversions'
import { mathInput, type MathInputFormat } from './text-forms/math-input-format'
import { placeToFill, replaceRange } from './text-forms/slot-ranges'
import { createSlotOf } from './text-forms/syntax-to-objects'
import { parseUnicodeMath } from './text-forms/unicode-parser'

/** Properties of the equation with the cursor, for the app's screens. */
export interface EquationFormat {
  /** Whether the equation is in a line with other text. */
  readonly isInline: boolean
  /** Whether the equation has no objects: it is plain text that can be converted into objects. */
  readonly isText: boolean
  readonly justification: MathJustification
  readonly argument: ArgumentFormat
  /** The format in which equations are typed. */
  readonly typedFormat: MathInputFormat
  /** Changeable properties of the objects around the cursor, the innermost first. */
  readonly values: readonly MathObjectInfo[]
}

const equationToolTable = {
  /** Returns a new equation that isn't in a text yet. */
  create(text: string, runProps?: Readonly<CRunProps>): CEquation {
    const equation = createEquation()
    for (const run of runsOf(equation)) {
      if (runProps) run.pr = changedRunProps(runProps, { RFonts: run.pr.RFonts }).share()
      run.fill(Array.from(text).flatMap(character => run.math?.createText(character.codePointAt(0) ?? 0) ?? []))
    }
    return equation
  },

  /**
   * Replaces the selection with a new equation or, inside an equation, with an object. A string is parsed as the linear
   * format.
   */
  insert(text: CBlockContainer, item: CMathInsertItem | string): void {
    if (!acceptsItemsAtCursor(text)) return
    removeSelectedText(text)
    const paragraph = getCurrentParagraph(text)
    if (!paragraph) return
    insertMath(paragraph, typeof item === 'string' ? new CMathInsertItem() : item)
    const place = cursorPlace(paragraph)
    const slot = place && slotOf(place.run)
    if (typeof item !== 'string' || item === '' || !slot) return
    const built = createSlotOf(parseUnicodeMath([{ text: item }]), place.run)
    const object = built.content.find(isObject)
    const next = replaceRange(slot, { start: place, end: place }, built)
    moveCursorTo(paragraph, (object && placeToFill(object)) ?? next)
    slot.correctContent()
  },

  /** Returns the properties of the equation with the cursor, or undefined outside of equations. */
  describe(text: CBlockContainer): EquationFormat | undefined {
    const equation = equationAtCursor(text)
    if (!equation) return undefined
    const { isInline, root, layout } = equation
    const usual = layout?.settings.justification ?? MathJustification.CentredGroup
    const run = runAtCursor(equation)
    const values = objectsAtCursor(text).flatMap(object => infoOf(object) ?? [])
    return {
      isInline,
      isText: !hasObjects(equation),
      justification: equation.justification ?? usual,
      argument: run ? describeArgument(slotOf(run) ?? root, run) : { size: undefined, startsLine: undefined },
      typedFormat: mathInput.format,
      values,
    }
  },

  /** Changes the innermost object around the cursor that has this type of properties. */
  setValue(text: CBlockContainer, value: MathObjectInfo): void {
    const object = objectsAtCursor(text).find(candidate => infoOf(candidate)?.constructor === value.constructor)
    if (object) applyObjectInfo(object, value)
  },

  setJustification(text: CBlockContainer, justification: MathJustification): void {
    const equation = equationAtCursor(text)
    const isKnown = Object.values(MathJustification).includes(justification)
    if (equation && isKnown) equationJustification.set(equation, justification)
  },

  setInline(text: CBlockContainer, isInline: boolean): void {
    const equation = equationAtCursor(text)
    if (equation) setEquationInline(equation, isInline)
  },

  /** Changes the argument with the cursor. `actions` is a sum of `ArgumentAction` values. */
  changeArgument(text: CBlockContainer, actions: number): void {
    const equation = equationAtCursor(text)
    const run = equation && runAtCursor(equation)
    const slot = run && slotOf(run)
    if (slot) applyMathMenuProps(slot, actions, findOperator(run))
  },

  /**
   * Converts equations to text on one line, or back to objects. This applies to the selected part of the equation with
   * the cursor, to that whole equation, or to all equations in the selected paragraphs.
   */
  convert(text: CBlockContainer, toLinear: boolean): void {
    const around = equationAtCursor(text)
    if (around && around.selection.isUsed && !around.isSelected && isSelectionUse(text)) {
      convertEquationSelection(around, toLinear)
      return
    }
    const equation = isSelectionUse(text) ? undefined : around
    const found = new Set<CEquation>(equation ? [equation] : [])
    const collect = (item: ParagraphItem): void => {
      if (item instanceof CEquation) found.add(item)
      else if (isItemParent(item)) item.content.forEach(collect)
    }
    if (!equation) visitTargets(text, ({ content }) => content.forEach(collect))
    // An equation without objects is already text. Converting it again would add backslashes before its special
    // characters.
    const converted = toLinear ? [...found].filter(hasObjects) : found
    for (const each of converted) convertEquation(each, toLinear)
  },
}

export type EquationTools = typeof equationToolTable

registerEquationTools(equationToolTable)

const hasObjects = ({ root }: CEquation): boolean => root.content.some(isObject)

function itemsAtCursor(text: CBlockContainer): readonly ParagraphItem[] {
  const items: ParagraphItem[] = []
  let next: ParagraphItem | undefined = cursorPlaceIn(text)?.run
  while (next && 'itemKind' in next) {
    items.push(next)
    next = next.parent as ParagraphItem | undefined
  }
  return items
}

function equationAtCursor(text: CBlockContainer): CEquation | undefined {
  return itemsAtCursor(text).find(item => item instanceof CEquation)
}

/** Returns the objects around the cursor, the innermost first. */
function objectsAtCursor(text: CBlockContainer): readonly CMathObject[] {
  return itemsAtCursor(text).filter(isObject)
}
