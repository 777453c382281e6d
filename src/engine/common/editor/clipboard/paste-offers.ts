/** After a paste the user can choose another way to do it, until he goes on with something else. */
import type { History } from '../../base/history/history'
import { PasteOptionsManager, type ButtonPlace } from '../../clipboard/paste-options-manager'
import type { DocumentEditor } from '../document-io/document-editor'

declare module '../event-registry' {
  interface EngineEvents {
    /** What was pasted can be had in other ways: their names, the one that holds, and where the content ends in layout pixels. */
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

/** The next step of the user ends the offer, and calls `end`; a paste is no such step. Nothing happens when this is called again. */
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
  /** The user gets the first one until he chooses. */
  readonly options: readonly [Option, ...Option[]]
  /** False when the text can't stand there: then nothing has changed. */
  paste(option: Option): boolean
  /** Something that is the same as long as the user has not gone elsewhere. */
  whereabouts(): unknown
  /** Where the button stands. */
  place(): ButtonPlace | undefined
}

/** Pastes the text, and offers the other ways to do it. False when it can't stand there. */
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
      editor.zyl_undo()
      const next = options.find(name => name === option)
      if (!pasteAndOffer(editor, text, next)) editor.zyl_redo()
    },
  })
  return true
}
