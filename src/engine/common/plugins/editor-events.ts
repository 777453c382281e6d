import { onFragmentInserted } from '../../word/blocks/fragment-insertion'
import { registerInputHooks } from '../input/input-hooks'
import { embeddedObjectsIn } from './embedded-objects'
import type { PluginPage } from './plugin-page'
import type { PluginsManager } from './plugins-manager'

/** Starts sending editor events to plugins. */
export function forwardEditorEvents(plugins: PluginsManager, page: PluginPage): void {
  const { editor } = plugins
  editor.zyl_registerCallback('zyl_onSkinChanged', skin => plugins.sendThemeChanged(skin))
  editor.zyl_registerCallback('zyl_onSelectionEnd', () => {
    // Without this check, two plugins that read the selection would trigger each other endlessly.
    if (!plugins.isReading) plugins.sendPluginEvent('onSelectionEnd')
  })
  editor.zyl_registerCallback('zyl_onChangeRestrictions', restrictions =>
    plugins.sendPluginEvent('onChangeRestrictions', restrictions),
  )
  onFragmentInserted(({ drawings }) => {
    if (!plugins.isHeard('onInsertOleObjects')) return
    const objects = drawings.flatMap(({ graphic }) => embeddedObjectsIn(graphic)).map(object => object.getHostData())
    if (objects.length > 0) plugins.sendPluginEvent('onInsertOleObjects', objects)
  })
  registerInputHooks({
    caretMoved: () => plugins.sendPluginEvent('onTargetPositionChanged'),
    clicked: isTextSelected => plugins.sendPluginEvent('onClick', isTextSelected),
    pointerCaptured: () => page.letPointerThrough(true),
    pointerReleased: () => page.letPointerThrough(false),
  })
}
