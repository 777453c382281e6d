/*
 * Connects scripts with an open text document. `runStep` wraps a script in one action and makes a
 * `TextEditing` the current editing while it runs. Each `change` in the script then asks its
 * `mayChange` and, if allowed, goes through its `run`. The object serves a single step: it
 * collects the places that ranges hold and remembers whether the script selected something, which
 * decides at the end if the user's selection is restored.
 */
import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import type { LockCheck, LockCheckKind } from '../../common/base/co-editing/object-lock'
import { history } from '../../common/base/history/history'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { layOutChanges } from '../layout/relayout'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { ScriptHost } from '../../common/scripting/script-hosts'
import { CBlockContainer } from '../blocks/block-container'
import { applyingToAll } from '../blocks/container-selection'
import { refusesInControl } from '../controls/control-locks'
import { ActionFlag, finishAction, startAction } from '../document/actions'
import { blockControlsAround } from '../document/control-rights'
import type { Document } from '../document/document'
import { selectBetween } from '../document/field-edits'
import { loadDocumentState, saveDocumentState } from '../document/held-selection'
import { outsidePreview } from '../document/review/review-display'
import { holderOf } from '../drawings/drawing-holders'
import type { WordEditor } from '../editor/word-editor'
import { CDocTableCell } from '../tables/table-cell'
import { parentsOf } from '../text/containers/item-rows'
import { isParagraphItem, type CParagraphNearPos } from '../text/cursor/content-pos'
import { currentDocument, registerFieldDocument } from '../text/fields/field-document'
import { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { keepDocumentSelection } from './held-cursor'
import { HeaderDrafts } from './header-drafts'
import { TextApi } from './root'
import { withScriptEditing, type ChangedObject, type ScriptEditing } from './script-change'
import { placesInText } from './text-drawing'
import { documentAround } from './text-places'

/** Editing functions for a script in a text document. */
class TextEditing implements ScriptEditing {
  readonly kind = 'word'
  readonly document: Document
  readonly drawings = placesInText
  readonly headerDrafts = new HeaderDrafts()
  private readonly trackedPlaces: CParagraphNearPos[] = []

  constructor(document: Document) {
    this.document = document
  }

  mayChange(objects: readonly ChangedObject[], kind: LockCheckKind): boolean {
    // Only objects in the open document are checked. Those in a copy or not yet in any text are
    // left out, and if none remain the change is allowed.
    const ownObjects = objects.filter(object => textOf(object)?.document === this.document)
    return (
      ownObjects.length === 0 ||
      !coEditing.isLocked(check => ownObjects.forEach(object => checkObject(object, check, kind)))
    )
  }

  run<Result>(objects: readonly ChangedObject[], step: () => Result): Result {
    const texts = objects.map(textOf)
    // One object from another document is enough to run the whole step without undo. Objects that
    // have no document don't count as a copy.
    const copy = texts.map(documentAround).find(document => document && document !== this.document)
    const runStep = (): Result => {
      this.headerDrafts.keep(texts)
      return step()
    }
    if (!copy) return runStep()
    // `currentDocument` is an imported binding that changes with the next registration, so its
    // value has to be saved before.
    const outer = currentDocument
    // Fields in the copy are calculated from its own texts.
    registerFieldDocument(copy)
    try {
      return runWithoutHistory(runStep)
    } finally {
      registerFieldDocument(outer)
    }
  }

  keepSelection<Result>(step: () => Result): Result {
    return keepDocumentSelection(this.document, step)
  }

  /** Whether the script has changed the user's selection. */
  hasSelected = false

  select(...places: Parameters<NonNullable<ScriptEditing['select']>>): boolean {
    // Keeps `runStep` from restoring the earlier selection over this one, provided that the
    // script's changes are kept.
    this.hasSelected = true
    selectBetween(this.document, ...places)
    return true
  }

  hold(place: CParagraphNearPos): CParagraphNearPos {
    this.trackedPlaces.push(place)
    return place
  }

  release(): void {
    for (const place of this.trackedPlaces) place.release()
  }
}

/** Returns the text that contains an object, or for which it was created. */
function textOf(object: ChangedObject): CBlockContainer | undefined {
  if (object instanceof CBlockContainer) return object
  if (object instanceof GraphicObjectBase) return holderOf(object)?.outerContainer
  if (!isParagraphItem(object)) return containerOf(object.parent)
  // An inline item can be nested in other items, so the paragraph is searched among its parents.
  // An item outside a paragraph has no text.
  const paragraph = parentsOf(object).find(parent => parent instanceof CParagraph)
  return containerOf(paragraph?.parent)
}

function checkObject(object: ChangedObject, check: LockCheck, kind: LockCheckKind): void {
  if (object instanceof CBlockContainer) {
    const { owner } = object
    // A text in a table cell is checked through the controls around its table. For other
    // containers nothing is checked here.
    const table = owner instanceof CDocTableCell ? owner.table : undefined
    if (table && isInLockedControl(table, kind)) check.refuse()
  } else if (object instanceof GraphicObjectBase) {
    const run = holderOf(object)?.run
    // A drawing that someone else has locked is refused. Otherwise its run is checked like any
    // inline item, so the lock of the paragraph that holds it counts too.
    if (object.lock === 'other') check.refuse()
    else if (run) checkObject(run, check, kind)
  } else if (isParagraphItem(object)) {
    const parents = parentsOf(object)
    const paragraph = parents.find(parent => parent instanceof CParagraph)
    // An item that isn't in a paragraph yet has no lock to respect.
    if (!paragraph) return
    check.add(paragraph.lock, paragraph.id)
    // The item and the inline items around it can each refuse, so a change deep inside a content
    // control is stopped by the outer one as well.
    const holders = [object, ...parents.filter(parent => isParagraphItem(parent))]
    if (holders.some(holder => holder.refuses?.(kind, false)) || isInLockedControl(paragraph, kind)) check.refuse()
  } else {
    applyingToAll(object, element => element.checkLock(check, kind))
    if (isInLockedControl(object, kind)) check.refuse()
  }
}

function isInLockedControl(element: Parameters<typeof blockControlsAround>[0], kind: LockCheckKind): boolean {
  // One refusing control at any level around the element is enough.
  return blockControlsAround(element).some(({ settings }) => refusesInControl(settings, kind, false))
}

export const textScriptHost: ScriptHost<WordEditor> = {
  root: ({ document }) => new TextApi(document),
  mayEdit: editor => editor.permits('edit') && !editor.isLimitedToRanges,
  update: ({ document }) => layOutChanges(document),

  runStep(editor, step) {
    // Pending input is finished before the state is saved and the action starts, so it doesn't
    // become part of the script's action.
    editor.finishInput()
    const { document } = editor
    const editing = new TextEditing(document)
    outsidePreview(document, () => {
      const selected = saveDocumentState(document)
      // The flags are all except scrolling, so the view doesn't jump to the cursor after the
      // script.
      startAction(document, ActionDescription.Script, undefined, ActionFlag.All & ~ActionFlag.ScrollToCursor)
      // Stays false if the step throws, so an exception is handled like a step that returns false.
      let isKept = false
      try {
        isKept = withScriptEditing(editing, step)
      } finally {
        // The history point goes first, then the selection is loaded, and only then is the saved
        // state released. A script that isn't kept loses its own selection too. `finishAction`
        // comes last and runs even after an exception, so the action doesn't stay open.
        if (!isKept) history.removeLastPoint()
        if (!isKept || !editing.hasSelected) loadDocumentState(document, selected, false)
        selected.release()
        editing.release()
        finishAction(document)
      }
    })
  },
}
