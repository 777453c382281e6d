/*
 * Connects scripts to a presentation editor: it supplies their root object, checks the edit
 * permission and runs their changes. Each script step runs inside one `runStep` call with its own
 * `SlideEditing`, which answers lock checks, collects held text positions and puts the selection
 * back. The step's result then decides whether its history point stays.
 */
import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { history } from '../../common/base/history/history'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { ScriptHost } from '../../common/scripting/script-hosts'
import { drawingAround } from '../../word/api/drawing-around'
import { withScriptEditing, type ChangedObject, type ScriptEditing } from '../../word/api/script-change'
import type { CParagraphNearPos } from '../../word/text/cursor/content-pos'
import type { PresentationEditor } from '../editor/presentation-editor'
import { runStep } from '../model/actions'
import type { CPresentation } from '../model/presentation'
import { removeFromPage } from '../model/removed-drawings'
import { getPresentationSelection, setPresentationSelection } from '../model/selection-states'
import type { SlidePage } from '../model/slide-page'
import { setPlaceholder } from './placeholder'
import { PresentationApi } from './presentation'

/** Changes that a script makes in a presentation during one run. */
class SlideEditing implements ScriptEditing {
  readonly kind = 'slide'
  /**
   * Wrapping styles and breaks change nothing here; both calls just return false.
   */
  readonly drawings = { remove, setPlaceholder, setWrappingStyle: () => false, addBreak: () => false }
  private readonly presentation: CPresentation
  private readonly positions: CParagraphNearPos[] = []

  constructor(presentation: CPresentation) {
    this.presentation = presentation
  }

  /**
   * One object held by someone else is enough to refuse the whole list.
   */
  mayChange(objects: readonly ChangedObject[]): boolean {
    return !coEditing.isLocked(check => {
      for (const object of objects) if (isHeldByOther(drawingAround(object))) check.refuse()
    })
  }

  run<Result>(_objects: readonly ChangedObject[], step: () => Result): Result {
    return step()
  }

  /**
   * The selection is put back even if `step` throws.
   */
  keepSelection<Result>(step: () => Result): Result {
    const state = getPresentationSelection(this.presentation)
    try {
      return step()
    } finally {
      setPresentationSelection(this.presentation, state)
    }
  }

  /**
   * Positions stay held until `release` is called after the script step, so they must not be used
   * beyond it.
   */
  hold(place: CParagraphNearPos): CParagraphNearPos {
    this.positions.push(place)
    return place
  }

  release(): void {
    for (const place of this.positions) place.release()
  }
}

/**
 * Returns false for a drawing inside a group or one whose parent is not a page, for example one
 * not inserted yet.
 */
function remove(drawing: GraphicObjectBase): boolean {
  const { parent } = drawing
  return !drawing.group && isPage(parent) && removeFromPage(parent, drawing)
}

function isPage(parent: object | undefined): parent is SlidePage {
  return parent !== undefined && 'slideComments' in parent
}

/**
 * A drawing in a group is judged by the lock of its outermost group. Objects without a drawing
 * around them count as free.
 */
const isHeldByOther = (drawing: GraphicObjectBase | undefined): boolean =>
  drawing !== undefined && outermostOf(drawing).lock === 'other'

export const slideScriptHost: ScriptHost<PresentationEditor> = {
  root: ({ presentation }) => new PresentationApi(presentation),
  mayEdit: editor => editor.permits('edit'),

  runStep(editor, step) {
    // Pending input is finished first, so it stays outside the script's step.
    editor.finishInput()
    const { presentation } = editor
    const editing = new SlideEditing(presentation)
    runStep(presentation, ActionDescription.Script, () => {
      const isKept = editing.keepSelection(() => withScriptEditing(editing, step))
      editing.release()
      // A falsy result drops the point of this step from the history.
      if (!isKept) history.removeLastPoint()
    })
  },
}
