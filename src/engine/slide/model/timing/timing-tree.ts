import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry } from '../../../common/base/object-registry'
import { list, record, type Kind } from '../../../common/base/records/records'
import type { GraphicObjectsController } from '../../../common/drawing/control/controller'
import type { PointerAnswer, PressPlace } from '../../../common/drawing/control/gestures/pointer-state'
import { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { CShapeGroup } from '../../../common/drawing/objects/shape/shape-group'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { TrackDrawer } from '../../../common/graphics/track-drawer'
import { registerTimingForm, type SlideTiming } from '../slide-timing'
import './behaviours'
import { build } from './builds'
import { timeNode, type TimeNode } from './time-node-props'
import { childrenOf, mapTargets, targetsOf, withChildren } from './tree-walks'
import { effectsIn, renumber } from './sequences'

/** Animation tree of a slide. `tnLst` has only the root; `bldLst` says how paragraphs appear one by one. */
export class CTimingTree extends record({ tnLst: list(timeNode), bldLst: list(build) }) {}

/** Immutable animations of a slide. Each edit creates a new instance. */
export class CSlideTiming implements SlideTiming {
  readonly tree: Readonly<CTimingTree>

  constructor(tree: CTimingTree) {
    this.tree = tree.share()
  }

  get root(): TimeNode | undefined {
    return this.tree.tnLst?.[0]
  }

  get hasEffects(): boolean {
    return this.effects.length > 0
  }

  /** Effects in the order of the tree. */
  get effects(): readonly TimeNode[] {
    return this.tree.tnLst?.flatMap(effectsIn) ?? []
  }

  copy(idMap: ReadonlyMap<string, GraphicObjectBase>): CSlideTiming {
    return this.renamed(id => idMap.get(id)?.id ?? id)
  }

  withoutDrawings(drawings: ReadonlySet<GraphicObjectBase>): CSlideTiming | undefined {
    const gone = new Set<string>()
    for (const drawing of drawings) {
      gone.add(drawing.id)
      if (drawing instanceof CShapeGroup) for (const { id } of drawing.allDrawings) gone.add(id)
    }
    return this.without(id => gone.has(id))
  }

  /**
   * Returns the animations without those of removed drawings and those that a press on such a drawing starts. Returns
   * undefined if none are left.
   */
  without(isRemoved: (id: string) => boolean): CSlideTiming | undefined {
    const { tree } = this
    const hasRemoved = (node: TimeNode): boolean => targetsOf(node).some(isRemoved) || childrenOf(node).some(hasRemoved)
    const isAbout = ({ spid }: { readonly spid?: string | undefined }): boolean => spid !== undefined && isRemoved(spid)
    if (!tree.tnLst?.some(hasRemoved) && !tree.bldLst?.some(isAbout)) return this
    const keep = (node: TimeNode): TimeNode[] =>
      targetsOf(node).some(isRemoved) ? [] : [withChildren(node, childrenOf(node).flatMap(keep))]
    const changed = tree.copy()
    changed.tnLst = renumber((tree.tnLst ?? []).flatMap(keep)).nodes
    changed.bldLst = tree.bldLst?.filter(entry => !isAbout(entry))
    return childrenOf(changed.tnLst[0]).length > 0 ? new CSlideTiming(changed) : undefined
  }

  /** Returns the same animations for drawings with other ids. */
  renamed(nameOf: (id: string) => string): CSlideTiming {
    const changed = this.tree.copy()
    changed.tnLst = changed.tnLst?.map(node => mapTargets(node, nameOf))
    changed.bldLst = changed.bldLst?.map(entry => {
      const copy = entry.copy()
      if (entry.spid !== undefined) copy.spid = nameOf(entry.spid)
      return copy
    })
    return new CSlideTiming(changed)
  }

  /** Returns the animations with the effects of `from` given to `to`, a new drawing without text. */
  handedOver(from: GraphicObjectBase, to: GraphicObjectBase): CSlideTiming {
    if (this.withoutDrawings(new Set([from])) === this) return this
    const changed = this.tree.copy()
    changed.bldLst = changed.bldLst?.filter(({ spid }) => spid !== from.id)
    return new CSlideTiming(changed).renamed(id => (id === from.id ? to.id : id))
  }

  drawOverlay(renderer: RendererBase): void {
    timingOverlay?.draw(this, renderer)
  }

  drawFrames(drawer: TrackDrawer): void {
    timingOverlay?.drawFrames(this, drawer)
  }

  pressOverlay(controller: GraphicObjectsController, place: PressPlace): PointerAnswer {
    return timingOverlay?.press(this, controller, place) ?? false
  }

  /** Writes the animations for a file or the history, with the numbers of drawings instead of their ids. */
  write(stream: MemoryStream, numberOf: (drawing: GraphicObjectBase) => number): void {
    const named = this.renamed(id => {
      const drawing = objectRegistry.get(id)
      return drawing instanceof GraphicObjectBase ? String(numberOf(drawing)) : ''
    })
    storedTree?.write(stream, named.tree)
  }

  isEqual(other: SlideTiming): boolean {
    return other instanceof CSlideTiming && (other === this || other.tree.isEqual(this.tree, true))
  }
}

/** Marks that are drawn above a slide while its effects are edited. */
interface TimingOverlay {
  draw(timing: CSlideTiming, renderer: RendererBase): void
  /** Draws frames around the selected marks. */
  drawFrames(timing: CSlideTiming, drawer: TrackDrawer): void
  /** Handles a press. Returns false if it hits no mark. */
  press(timing: CSlideTiming, controller: GraphicObjectsController, place: PressPlace): PointerAnswer
}

let timingOverlay: TimingOverlay | undefined

/** Sets the object that draws the marks of effects during editing. Undefined removes it. */
export function registerTimingOverlay(overlay: TimingOverlay | undefined): void {
  timingOverlay = overlay
}

let storedTree: Kind<CTimingTree> | undefined

/** Sets how animation trees are stored in files. Reading leaves out effects of drawings that the file lacks. */
export function registerStoredTree(kind: Kind<CTimingTree>): void {
  storedTree = kind
  registerTimingForm({
    read(stream: BinaryStreamReader, drawingOf) {
      const tree = stream.bytesLeft > 0 ? kind.read(stream) : undefined
      if (!tree) return undefined
      const nameOf = (number: string): string => drawingOf(Number(number))?.id ?? ''
      const timing = new CSlideTiming(tree).renamed(nameOf)
      return timing.without(id => id === '')
    },
  })
}
