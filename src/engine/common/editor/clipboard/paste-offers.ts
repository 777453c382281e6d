/** Offers other ways to paste after each paste, until the user continues with something else. */
import type { History } from '../../base/history/history'
import { PasteOptionsManager, type ButtonPlace } from '../../clipboard/paste-options-manager'
import type { DocumentEditor } from '../document-io/document-editor'

declare module '../event-registry' {
  interface EngineEvents {
    /**
     * Raised when pasted content can also be pasted in other ways. `options` are their names, `chosen` is the current
     * one, and `place` is where the content ends, in layout pixels.
     */
    zyl_onShowSpecialPasteOptions: [options: readonly string[], chosen: string, place: ButtonPlace | undefined]
    zyl_onHideSpecialPasteOptions: []
  }
}

const managers = new WeakMap<DocumentEditor, PasteOptionsManager>()

export function pasteOptionsOf(editor: DocumentEditor): PasteOptionsManager {
  let manager = managers.get(editor)
  if (!manager) {
    manager = new PasteOptionsManager({
      show: (options, chosen, place) => editor.raise('zyl_onShowSpecialPasteOptions', options, chosen, place),
      hide: () => editor.raise('zyl_onHideSpecialPasteOptions'),
    })
    managers.set(editor, manager)
  }
  return manager
}

type StepListeners = History['stepListeners']

const followed = new WeakSet<StepListeners>()

/**
 * Ends the offer and calls `end` whenever the user does, undoes or redoes anything but a paste. Calling this again for
 * the same `listeners` does nothing.
 */
export function followSteps(editor: DocumentEditor, listeners: StepListeners, end?: () => void): void {
  if (followed.has(listeners)) return
  followed.add(listeners)
  listeners.add(() => {
    const manager = pasteOptionsOf(editor)
    if (manager.isPasting) return
    manager.end()
    end?.()
  })
}

/** Text that can be pasted in several ways. */
interface OfferedText<Option extends string> {
  /** Names of the ways to paste. The first one is the default. */
  readonly options: readonly [Option, ...Option[]]
  /** Pastes the text in one way. Returns false, without changing anything, if it can't be pasted at the cursor. */
  paste(option: Option): boolean
  /** Returns a value that stays the same until the user moves elsewhere. */
  whereabouts(): unknown
  /** Returns the position of the button that offers the other ways, or undefined if it isn't known. */
  place(): ButtonPlace | undefined
}

/** Pastes the text and offers the other ways to do it. Returns false if the text can't be pasted at the cursor. */
export function pasteAndOffer<Option extends string>(
  editor: DocumentEditor,
  text: OfferedText<Option>,
  chosen = text.options[0],
): boolean {
  const { options } = text
  const manager = pasteOptionsOf(editor)
  if (!manager.whilePasting(() => text.paste(chosen))) return false
  const whereabouts = text.whereabouts()
  manager.offer({
    options,
    chosen,
    isCurrent: () => text.whereabouts() === whereabouts,
    place: () => text.place(),
    pasteAgain(option) {
      editor.undoNow()
      const next = options.find(name => name === option)
      if (!pasteAndOffer(editor, text, next)) editor.redoNow()
    },
  })
  return true
}
