import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry } from '../../../common/base/object-registry'
import { list, record, type Kind } from '../../../common/base/records/records'
import type { GraphicObjectsController } from '../../../common/drawing/control/controller'
import type { PointerAnswer, PressPlace } from '../../../common/drawing/control/pointer-state'
import { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { CShapeGroup } from '../../../common/drawing/objects/shape-group'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { TrackDrawer } from '../../../common/graphics/track-drawer'
import { registerTimingForm, type SlideTiming } from '../slide-timing'
import './behaviours'
import { build } from './builds'
import { timeNode, type TimeNode } from './time-node-props'
import { childrenOf, mapTargets, targetsOf, withChildren } from './tree-walks'
import { effectsIn, renumber } from './sequences'

/** The root of the tree, which is alone in its list, and how paragraphs come one by one. */
export class CTimingTree extends record({ tnLst: list(timeNode), bldLst: list(build) }) {}

/** The animations of a page as a tree that never changes: whoever edits them makes another one. */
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

  /** In the order of the tree. */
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

  /** Without the effects that are about these drawings, or started by them. Undefined when nothing is left. */
  without(isGone: (id: string) => boolean): CSlideTiming | undefined {
    const { tree } = this
    const hasGone = (node: TimeNode): boolean => targetsOf(node).some(isGone) || childrenOf(node).some(hasGone)
    const isAbout = ({ spid }: { readonly spid?: string | undefined }): boolean => spid !== undefined && isGone(spid)
    if (!tree.tnLst?.some(hasGone) && !tree.bldLst?.some(isAbout)) return this
    const keep = (node: TimeNode): TimeNode[] =>
      targetsOf(node).some(isGone) ? [] : [withChildren(node, childrenOf(node).flatMap(keep))]
    const changed = tree.copy()
    changed.tnLst = renumber((tree.tnLst ?? []).flatMap(keep)).nodes
    changed.bldLst = tree.bldLst?.filter(entry => !isAbout(entry))
    return childrenOf(changed.tnLst[0]).length > 0 ? new CSlideTiming(changed) : undefined
  }

  /** The same for drawings with other ids. */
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

  drawOverlay(renderer: RendererBase): void {
    timingOverlay?.draw(this, renderer)
  }

  drawFrames(drawer: TrackDrawer): void {
    timingOverlay?.drawFrames(this, drawer)
  }

  pressOverlay(controller: GraphicObjectsController, place: PressPlace): PointerAnswer {
    return timingOverlay?.press(this, controller, place) ?? false
  }

  /** Files name drawings by numbers. */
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

/** What stands over a slide while its effects are edited. */
interface TimingOverlay {
  draw(timing: CSlideTiming, renderer: RendererBase): void
  /** Around what is selected of it. */
  drawFrames(timing: CSlideTiming, drawer: TrackDrawer): void
  /** False beside all of it. */
  press(timing: CSlideTiming, controller: GraphicObjectsController, place: PressPlace): PointerAnswer
}

let timingOverlay: TimingOverlay | undefined

/** Who shows the effects of a slide while it is edited. Undefined: nobody any more. */
export function registerTimingOverlay(overlay: TimingOverlay | undefined): void {
  timingOverlay = overlay
}

let storedTree: Kind<CTimingTree> | undefined

/** How trees stand in files. Effects of drawings that a file lacks are left out. */
export function registerStoredTree(kind: Kind<CTimingTree>): void {
  storedTree = kind
  registerTimingForm({
    read(stream: BinaryStreamReader, drawingOf) {
      const tree = stream.left > 0 ? kind.read(stream) : undefined
      if (!tree) return undefined
      const nameOf = (number: string): string => drawingOf(Number(number))?.id ?? ''
      const timing = new CSlideTiming(tree).renamed(nameOf)
      return timing.without(id => id === '')
    },
  })
}
