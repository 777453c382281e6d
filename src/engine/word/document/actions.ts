import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { history } from '../../common/base/history/history'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import type { SectionEntry } from '../sections/sections-info'
import { layOutChanges } from '../layout/relayout'
import { correctBodyEnd } from './body-elements'
import { keepInheritedHeaders } from './commands/section-break'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { updateInterfaceState, updateRulersState } from './interface-state'
import { isSelectionLocked, type LockedParts } from './lock-checks'
import { holdRangeMarks, restoreRangeMarks, type HeldRanges } from './restore-range-marks'
import { stepThroughSelection } from './selected-texts'
import { scrollToSelection, updateSelectionState } from './selection-display'

/** What the end of an action has to do; bits. */
export const ActionFlag = {
  Recalculate: 1,
  UpdateSelection: 2,
  UpdateInterface: 4,
  UpdateRulers: 8,
  /** Tells the screens what can be undone, and whether the document has changed. */
  ReportState: 16,
  ScrollToCursor: 32,
  /** The place of the cursor is computed anew. */
  UpdateCursor: 64,
  All: 127,
} as const
export type ActionFlag = number

/** What is known of the action that is open. */
export class ActionState {
  isStarted = false
  /** How many actions are open inside of it. */
  depth = 0
  /** The steps of the history that it has made. */
  pointCount = 0
  description = 0
  /** What its end will do. */
  requests: ActionFlag = ActionFlag.UpdateCursor
  /** Its end is under way. */
  isFinishing = false
  /** Where the marks of ranges stood that may be edited. */
  heldRanges: HeldRanges | undefined = undefined
  /** The sections that there were at its start. */
  sections: readonly SectionEntry[] = []
  /** See `watchTexts` of the drawings. */
  keepDrawnTexts: (() => void) | undefined = undefined
}

/** Begins an action. What it changes is laid out and shown once, when the outermost one ends. */
export function startAction(document: Document, description: number, data?: unknown, flags?: ActionFlag): void {
  const { action, editor } = document
  editor?.raise('zyl_onUserActionStart')
  const hasPoint = history.startAction(description, data)
  if (action.isStarted) {
    action.depth++
    if (hasPoint) action.pointCount++
    return
  }
  Object.assign(action, new ActionState(), { isStarted: true, pointCount: hasPoint ? 1 : 0, description })
  action.requests = flags ?? ActionFlag.UpdateCursor
  action.heldRanges = holdRangeMarks(document)
  action.sections = document.sections.entries
  action.keepDrawnTexts = document.drawings?.watchTexts()
}

export function finishAction(document: Document): void {
  const { action, editor } = document
  if (!action.isStarted) return
  if (action.depth > 0) {
    action.depth--
    history.finishAction()
    editor?.raise('zyl_onUserActionEnd')
    return
  }
  try {
    action.isFinishing = true
    if (action.heldRanges) restoreRangeMarks(document, action.heldRanges)
    if (history.isOn()) {
      correctBodyEnd(document)
      keepInheritedHeaders(document, action.sections)
      action.keepDrawnTexts?.()
      document.drawings?.fitText()
      document.customXml?.followChanges()
      document.propertyBinding.followChanges()
    }
    history.finishAction()
    carryOut(document, action.requests)
  } finally {
    action.isStarted = action.isFinishing = false
    editor?.raise('zyl_onUserActionEnd')
  }
}

function carryOut(document: Document, requests: ActionFlag): void {
  // What has changed is always laid out: nothing may stand on the screen that is not in the text.
  layOutChanges(document)
  if (requests & ActionFlag.UpdateSelection) updateSelectionState(document)
  if (requests & ActionFlag.UpdateInterface) updateInterfaceState(document)
  if (requests & ActionFlag.UpdateRulers) updateRulersState(document)
  if (requests & ActionFlag.ReportState) document.editor?.reportState()
  if (requests & ActionFlag.ScrollToCursor) scrollToSelection(document)
}

/** Inside an action its end does what is asked for; otherwise it is done at once. */
export function request(document: Document, flags: ActionFlag): void {
  const { action } = document
  if (action.isStarted && !action.isFinishing) action.requests |= flags
  else carryOut(document, flags)
}

/** What a command is about to do, by the description of its action. */
const checkKinds: ReadonlyMap<number, LockCheckKind> = new Map<number, LockCheckKind>([
  [ActionDescription.TypeText, LockCheckKind.CheckAddText],
  [ActionDescription.TypeSpace, LockCheckKind.CheckAddText],
  [ActionDescription.TypeTab, LockCheckKind.CheckAddText],
  [ActionDescription.ComposeText, LockCheckKind.CheckAddText],
  [DocumentAction.InsertText, LockCheckKind.CheckAddText],
  [DocumentAction.InsertParagraph, LockCheckKind.CheckAddText],
  [DocumentAction.Paste, LockCheckKind.CheckAddText],
  [DocumentAction.FormValue, LockCheckKind.CheckFormValue],
  [DocumentAction.FormatParagraphs, LockCheckKind.CheckParaProps],
  [DocumentAction.Remove, LockCheckKind.CheckRemove],
  [DocumentAction.RemoveBehind, LockCheckKind.CheckDelete],
  [DocumentAction.Revisions, LockCheckKind.CheckNone],
  [DocumentAction.Compare, LockCheckKind.CheckNone],
])

/**
 * Does what the user has asked for as one undo step: checks rights and locks, changes the model, lays out and tells the
 * screens. What fails half-way is taken back. False when it was refused.
 */
export function runAction(document: Document, description: number, step: () => void, parts?: LockedParts): boolean {
  const kind = checkKinds.get(description) ?? LockCheckKind.CheckContent
  // What is still being composed is a step of its own.
  if (!document.action.isStarted && description !== ActionDescription.ComposeText) document.editor?.input.takeComposed()
  if (isSelectionLocked(document, kind, parts)) return false
  startAction(document, description, undefined, ActionFlag.All)
  try {
    stepThroughSelection(document, description, step)
  } catch (error) {
    history.removeLastPoint()
    throw error
  } finally {
    finishAction(document)
  }
  return true
}
