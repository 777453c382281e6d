/*
 * Evaluates the conditions by which a layout definition chooses between alternatives. `evaluateIf`
 * gets the actual value from `valueOf`, which counts points, looks at the position in the data
 * tree or reads a layout variable. It then brings this value and the text in the condition to a
 * common type and compares them. An undefined value passes through all functions as "unknown".
 */
import {
  AnimationLevel,
  AnimationUnit,
  ConditionFunction,
  ConditionOperator,
  HierarchyBranch,
  LayoutDirection,
  PointType,
  ResizeHandles,
  VariableName,
} from '../model/codes'
import type { CSmartArtIf } from '../model/layout-definition'
import type { CSmartArtVarList } from '../model/variables'
import { collectIterationPoints, type CSmartArtTreeNode, type SelectionWork } from './data-tree'

/** Point and variables of the layout node that contains a condition. */
interface ConditionPlace {
  readonly data: CSmartArtTreeNode
  /** Variable lists from the nearest layout node to the root. For each node, the user's choices come first. */
  readonly variables: readonly Readonly<CSmartArtVarList>[]
  /**
   * Counts the effort: each condition adds 1, and the same counter is handed on when points are
   * collected.
   */
  readonly work: SelectionWork
}

type Answer = string | number | boolean

/** Returns whether the condition is met. It isn't if its value is unknown. */
export function evaluateIf(condition: Readonly<CSmartArtIf>, place: ConditionPlace): boolean {
  const { func, op, val = '' } = condition
  place.work.add(1)
  const found = func === undefined ? undefined : valueOf(func, condition, place)
  // This comes before the operator is looked at, so an unknown value doesn't satisfy `neq` either.
  if (found === undefined) return false
  // Names are compared as text, everything else as numbers. The variable value true becomes 1 and
  // matches "true", and a count of 3 with `gte` and "2" is met. A missing `val` counts as 0 for
  // numbers.
  const [left, right]: readonly (number | string)[] =
    typeof found === 'string' ? [found, val] : [Number(found), val === 'true' ? 1 : val === 'false' ? 0 : Number(val)]
  if (left === undefined || right === undefined) return false
  switch (op) {
    case ConditionOperator.neq:
      return left !== right
    case ConditionOperator.gt:
      return left > right
    case ConditionOperator.gte:
      return left >= right
    case ConditionOperator.lt:
      return left < right
    case ConditionOperator.lte:
      return left <= right
    // Conditions without an operator test for equality, too.
    default:
      return left === right
  }
}

function valueOf(func: ConditionFunction, condition: Readonly<CSmartArtIf>, place: ConditionPlace): Answer | undefined {
  const { data, variables, work } = place
  // A point with an owner takes its position from that owner, but its depth from itself.
  const node = data.owner ?? data
  // A node without a parent counts as its own only sibling.
  const siblings = node.parent?.children ?? [node]
  const position = node.index + 1
  switch (func) {
    case ConditionFunction.cnt:
      return collectIterationPoints(condition, data, work).length
    case ConditionFunction.pos:
      return position
    case ConditionFunction.revPos:
      // Counts from the end: of four siblings, the first gets 4 and the last gets 1.
      return siblings.length - position + 1
    case ConditionFunction.posEven:
      return position % 2 === 0
    case ConditionFunction.posOdd:
      return position % 2 === 1
    case ConditionFunction.depth:
      return data.depth
    case ConditionFunction.maxDepth: {
      // The number of levels below the point. With depth 1 and collected points at depths 2 and 3,
      // the result is 2, or 1 for a `parTrans` point. Including the point's own depth keeps
      // `Math.max` finite if nothing is collected.
      const deepest = Math.max(data.depth, ...collectIterationPoints(condition, data, work).map(({ depth }) => depth))
      return deepest - data.depth - (data.point.type === PointType.parTrans ? 1 : 0)
    }
    case ConditionFunction.var:
      return variableOf(condition.arg, variables)
    default:
      return undefined
  }
}

/**
 * Conditions contain names, while variables are stored as numeric codes, so the code is translated
 * back. A code without a name gives undefined, and the condition isn't met.
 */
const nameIn = (names: Readonly<Record<string, number>>, value: number): string | undefined =>
  Object.keys(names).find(name => names[name] === value)

/** Returns the value of a layout variable, or its default if no list sets it. */
function variableOf(name: VariableName | undefined, lists: ConditionPlace['variables']): Answer | undefined {
  // The nearest list that sets the field wins. Only undefined is skipped, so an explicit false or
  // 0 hides values from nodes further up.
  const find = <Field extends keyof CSmartArtVarList>(field: Field) =>
    lists.find(variables => variables[field] !== undefined)?.[field]
  switch (name) {
    case VariableName.dir:
      return nameIn(LayoutDirection, find('dir') ?? LayoutDirection.norm)
    case VariableName.hierBranch:
      return nameIn(HierarchyBranch, find('hierBranch') ?? HierarchyBranch.std)
    case VariableName.animOne:
      return nameIn(AnimationUnit, find('animOne') ?? AnimationUnit.one)
    case VariableName.animLvl:
      return nameIn(AnimationLevel, find('animLvl') ?? AnimationLevel.none)
    case VariableName.resizeHandles:
      return nameIn(ResizeHandles, find('resizeHandles') ?? ResizeHandles.rel)
    case VariableName.chMax:
      return find('chMax') ?? -1
    case VariableName.chPref:
      return find('chPref') ?? -1
    case VariableName.orgChart:
      return find('orgChart') ?? false
    case VariableName.bulEnabled:
      return find('bulletEnabled') ?? false
    default:
      return undefined
  }
}
