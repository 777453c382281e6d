import type { ErrorId, ErrorLevel } from '../base/constants/error-ids'
import { HandlerLists } from '../base/handler-lists'

/**
 * The engine's events to the interface, with what their handlers get. A module that raises an event adds it here:
 * `declare module '…/editor/event-registry' { interface EngineEvents { zyl_onZoomChanged: [zoom: number] } }`.
 * Those that nothing in the engine raises yet are declared by the screens that wait for them; whoever comes to raise one
 * takes its line over.
 */
export interface EngineEvents {
  /** A user's action was refused or failed, or the document is broken. */
  zyl_onError: [id: ErrorId, level: ErrorLevel]
  zyl_onUndoStateChanged: [canUndo: boolean, canRedo: boolean]
  /** Whether the document has changes that were not sent yet. */
  zyl_onDocumentStateChanged: [isModified: boolean]
  zyl_onBeforeUndoRedo: []
  zyl_onUndoRedo: []
  /** A sum of `c_oZylRestrictionType` values. */
  zyl_onChangeRestrictions: [restrictions: number]
  /** The page has another theme: its colours by name, with the type and name of the theme. */
  zyl_onSkinChanged: [skin: Readonly<Record<string, string>>]
}

export type EngineEvent = keyof EngineEvents
export type EngineEventHandler<Name extends EngineEvent> = (...args: EngineEvents[Name]) => void

/** Through this the interface hears of the engine's events, by name. */
export class EventRegistry {
  private readonly handlers = new HandlerLists()

  /** Handlers are called in the order in which they were registered. */
  zyl_registerCallback<Name extends EngineEvent>(name: Name, handler: EngineEventHandler<Name>): void {
    this.handlers.add(name, handler)
  }

  /** Takes out the first of equal handlers. */
  zyl_unregisterCallback<Name extends EngineEvent>(name: Name, handler: EngineEventHandler<Name>): void {
    this.handlers.remove(name, handler)
  }

  raise<Name extends EngineEvent>(name: Name, ...args: EngineEvents[Name]): void {
    this.handlers.call(name, args)
  }
}
