import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry } from '../../common/base/object-registry'
import { BlockDFH } from '../blocks/block-dfh'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { BlockTyping } from './block-typing'
import { noteBinding } from './bound-controls'
import { isControlDeletable } from './control-locks'
import type { CShading } from '../text/props/shading-border-measure'
import { backgroundOf, CContentControlSettings, type ControlWithSettings } from './control-settings'

const noSettings = new CContentControlSettings().share()

/**
 * Content control around whole paragraphs and tables. It doesn't contain them: they stay in their text, and their
 * `controls` lists the controls around them, the outermost first. A control without elements no longer exists in the
 * document.
 */
export class CBlockContentControl implements ControlWithSettings {
  readonly classNumber = BlockDFH.BlockControl
  readonly id: string
  private ownSettings = noSettings
  /**
   * Paragraphs and tables inside the control, in no particular order. They add themselves, and stay here after they
   * have been removed from the text.
   */
  readonly elements = new Set<CDocElementBase>()
  private ownTyping: BlockTyping | undefined = undefined

  constructor(settings: Readonly<CContentControlSettings> = noSettings, id = objectRegistry.newId()) {
    this.id = id
    this.settings = settings.share()
    objectRegistry.register(this)
  }

  /** Settings of the control. They are changed with `controlFields`. */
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

  get isDeletable(): boolean {
    return isControlDeletable(this.settings)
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
