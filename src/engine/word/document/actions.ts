import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { history } from '../../common/base/history/history'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import type { SectionEntry } from '../sections/sections-info'
import { layOutChanges } from '../layout/relayout'
import type { CNoteContent } from '../sections/notes/note-content'
import { correctBodyEnd } from './body-elements'
import { keepInheritedHeaders } from './commands/section-break'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { notesOf, removeCommentsOfMissingNotes } from './document-notes'
import { updateInterfaceState, updateRulersState } from './interface-state'
import { isSelectionLocked, type LockedParts } from './lock-checks'
import { holdRangeMarks, restoreRangeMarks, type HeldRanges } from './restore-range-marks'
import { stepThroughSelection } from './selected-texts'
import { scrollToSelectedText, scrollToSelection, updateSelectionState } from './selection-display'

/** What happens at the end of an action, as bits. */
export const ActionFlag = {
  Recalculate: 1,
  UpdateSelection: 2,
  UpdateInterface: 4,
  UpdateRulers: 8,
  /** Reports to the interface what can be undone, and whether the document has changed. */
  ReportState: 16,
  ScrollToCursor: 32,
  /** Default if an action requests nothing else. Has no effect of its own. */
  UpdateCursor: 64,
  All: 127,
} as const
export type ActionFlag = number

/** State of the running action. */
export class ActionState {
  isStarted = false
  /** Number of actions that are open inside the outermost one. */
  depth = 0
  /** Number of undo points that the action has created. */
  pointCount = 0
  description = 0
  /** What the end of the action will do. */
  requests: ActionFlag = ActionFlag.UpdateCursor
  /** Whether the end of the action is running. */
  isFinishing = false
  /** Positions of the marks of editable ranges at the start of the action. */
  heldRanges: HeldRanges | undefined = undefined
  /** Sections at the start of the action. */
  sections: readonly SectionEntry[] = []
  /** Notes at the start of the action. */
  notes: readonly CNoteContent[] = []
  /**
   * Transfers changes in the shapes of selected diagrams to their data. Called at the end of the action. Undefined if
   * no diagram is selected.
   */
  keepDrawnTexts: (() => void) | undefined = undefined
}

/** Begins an action. Its changes are laid out and shown once, at the end of the outermost action. */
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
  action.notes = notesOf(document)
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
      removeCommentsOfMissingNotes(document, action.notes)
      action.keepDrawnTexts?.()
      document.drawings?.fitText()
      followControls(document)
    }
    history.finishAction()
    carryOut(document, action.requests)
  } finally {
    action.isStarted = action.isFinishing = false
    editor?.raise('zyl_onUserActionEnd')
  }
}

/**
 * Writes changed texts of content controls into the XML data or document properties that they show, and from there into
 * all other controls that show the same.
 */
export function followControls({ customXml, propertyBinding }: Document): void {
  customXml?.followChanges()
  propertyBinding.followChanges()
}

function carryOut(document: Document, requests: ActionFlag): void {
  // Changes are always laid out, so that the screen shows only what is in the text.
  layOutChanges(document)
  if (requests & ActionFlag.UpdateSelection) updateSelectionState(document)
  if (requests & ActionFlag.UpdateInterface) updateInterfaceState(document)
  if (requests & ActionFlag.UpdateRulers) updateRulersState(document)
  if (requests & ActionFlag.ReportState) document.editor?.reportState()
  if (requests & ActionFlag.ScrollToCursor) scrollToSelection(document)
}

/** Requests updates. They happen at the end of the running action, or immediately if there is none. */
export function request(document: Document, flags: ActionFlag): void {
  const { action } = document
  if (action.isStarted && !action.isFinishing) action.requests |= flags
  else carryOut(document, flags)
}

/**
 * Updates the screen after a command has selected text, and scrolls to the beginning of it. If it wasn't visible, part
 * of the text after it is shown as well.
 */
export function showSelectedText(document: Document): void {
  request(document, ActionFlag.All & ~ActionFlag.ScrollToCursor)
  scrollToSelectedText(document)
}

/** Kinds of lock checks for commands, by the description of their action. */
const checkKinds: ReadonlyMap<number, LockCheckKind> = new Map<number, LockCheckKind>([
  [ActionDescription.TypeText, LockCheckKind.CheckAddText],
  [ActionDescription.TypeSpace, LockCheckKind.CheckAddText],
  [ActionDescription.TypeTab, LockCheckKind.CheckAddText],
  [ActionDescription.ComposeText, LockCheckKind.CheckAddText],
  [DocumentAction.InsertText, LockCheckKind.CheckAddText],
  [DocumentAction.InsertParagraph, LockCheckKind.CheckAddText],
  [DocumentAction.Paste, LockCheckKind.CheckAddText],
  [DocumentAction.InsertBreak, LockCheckKind.CheckInsertion],
  [DocumentAction.InsertTable, LockCheckKind.CheckInsertion],
  [DocumentAction.FormValue, LockCheckKind.CheckFormValue],
  [DocumentAction.FormatParagraphs, LockCheckKind.CheckParaProps],
  [DocumentAction.Remove, LockCheckKind.CheckRemove],
  [DocumentAction.RemoveBehind, LockCheckKind.CheckDelete],
  [DocumentAction.Revisions, LockCheckKind.CheckNone],
  [DocumentAction.Compare, LockCheckKind.CheckNone],
])

/**
 * Runs a command of the user as one undo step. Checks rights and locks, changes the model, does the layout and updates
 * the interface. If `step` throws an error, its changes are undone. Returns false if the command is not allowed.
 */
export function runAction(document: Document, description: number, step: () => void, parts?: LockedParts): boolean {
  const kind = checkKinds.get(description) ?? LockCheckKind.CheckContent
  // Text that is still being composed becomes a separate undo step.
  if (!document.action.isStarted && description !== ActionDescription.ComposeText)
    document.editor?.input.acceptComposed()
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
