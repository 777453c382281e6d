import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry } from '../../common/base/object-registry'
import { BlockDFH } from '../blocks/block-dfh'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { BlockTyping } from './block-typing'
import { noteBinding } from './bound-controls'
import type { CShading } from '../text/props/shading-border-measure'
import { backgroundOf, CContentControlSettings, type ControlWithSettings } from './control-settings'

const noSettings = new CContentControlSettings().share()

/**
 * A content control around whole paragraphs and tables. It is no wall: they stand in their text as they would without it, and know in
 * which controls they are (`controls`, the outermost first). Without elements, it is gone.
 */
export class CBlockContentControl implements ControlWithSettings {
  readonly classNumber = BlockDFH.BlockControl
  readonly id: string
  private ownSettings = noSettings
  /** What it stands around, in no order. They write it, and remain when they stand nowhere any more. */
  readonly elements = new Set<CDocElementBase>()
  private ownTyping: BlockTyping | undefined = undefined

  constructor(settings: Readonly<CContentControlSettings> = noSettings, id = objectRegistry.newId()) {
    this.id = id
    this.settings = settings.share()
    objectRegistry.register(this)
  }

  /** `controlFields` changes them. */
  get settings(): Readonly<CContentControlSettings> {
    return this.ownSettings
  }

  set settings(settings: Readonly<CContentControlSettings>) {
    this.ownSettings = settings
    noteBinding(this)
  }

  copy(): CBlockContentControl {
    return new CBlockContentControl(this.settings)
  }

  get typingRules(): BlockTyping {
    return (this.ownTyping ??= new BlockTyping(this))
  }

  get ownBackground(): Readonly<CShading> | undefined {
    return backgroundOf(this.settings)
  }

  get document(): object | undefined {
    for (const { parent } of this.elements) if (parent) return containerOf(parent)?.document
    return undefined
  }

  onSettingsChanged(): void {}

  writeRecord(stream: MemoryStream): void {
    this.settings.write(stream)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.settings = new CContentControlSettings().read(stream).share()
  }
}

registerObjectClass(BlockDFH.BlockControl, id => new CBlockContentControl(undefined, id))
