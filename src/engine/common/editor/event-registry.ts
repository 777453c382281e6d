import type { ErrorId, ErrorLevel } from '../base/constants/error-ids'
import { HandlerLists } from '../base/handler-lists'

/**
 * Events of the engine for the interface, with the arguments of their handlers. A module that raises an event adds it
 * here: `declare module '…/editor/event-registry' { interface EngineEvents { zyl_onZoomChanged: [zoom: number] } }`. An
 * event that the engine doesn't raise yet is declared by the screen that listens to it, until a module raises it and
 * takes over the declaration.
 */
export interface EngineEvents {
  /** Raised when an action of the user was refused or has failed, or when the document is damaged. */
  zyl_onError: [id: ErrorId, level: ErrorLevel]
  zyl_onUndoStateChanged: [canUndo: boolean, canRedo: boolean]
  /** `isModified` says whether the document has changes that haven't been sent yet. */
  zyl_onDocumentStateChanged: [isModified: boolean]
  zyl_onBeforeUndoRedo: []
  zyl_onUndoRedo: []
  /** `restrictions` is a sum of `c_oZylRestrictionType` values. */
  zyl_onChangeRestrictions: [restrictions: number]
  /**
   * Raised when the theme of the page has changed. `skin` contains its colours by name, and the type and name of the
   * theme.
   */
  zyl_onSkinChanged: [skin: Readonly<Record<string, string>>]
}

export type EngineEvent = keyof EngineEvents
export type EngineEventHandler<Name extends EngineEvent> = (...args: EngineEvents[Name]) => void

/** Lets the interface listen to the engine's events by name. */
export class EventRegistry {
  private readonly handlers = new HandlerLists()

  /** Adds a handler. Handlers are called in the order in which they were registered. */
  zyl_registerCallback<Name extends EngineEvent>(name: Name, handler: EngineEventHandler<Name>): void {
    this.handlers.add(name, handler)
  }

  /** Removes a handler. If it was registered several times, only the first registration is removed. */
  zyl_unregisterCallback<Name extends EngineEvent>(name: Name, handler: EngineEventHandler<Name>): void {
    this.handlers.remove(name, handler)
  }

  raise<Name extends EngineEvent>(name: Name, ...args: EngineEvents[Name]): void {
    this.handlers.call(name, args)
  }
}
