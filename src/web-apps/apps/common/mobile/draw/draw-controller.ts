/*
 * Holds the state of drawing by hand and passes it on to the editor: the current tool, settings
 * for each pen, the colour list and whether there is ink to erase. Notifications switch the mode,
 * and a change of tool or settings goes through applyTool, which turns the state into one editor
 * command. Editor events come back the other way, to refresh canErase or to apply the tool again.
 * Settings and colours are read from storage in the constructor and written back after a change,
 * while the mode itself lives in storeAppOptions.
 */
import { makeAutoObservable } from 'mobx'
import { c_oDashType, c_oZylStrokeType } from '../../../../../engine/common/base/constants/drawing-codes'
import { zyl_CStroke } from '../../../../../engine/common/drawing/format/stroke-conversion'
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { InkCommands } from '../../../../../engine/common/editor/ink-commands'
import type { ApplicationServices } from '../services/application-services'
import { hasCommands } from '../services/has-commands'
import { isRecord, member } from '../utils/read-member'
import { ThemeColor } from '../utils/theme-color'

type PenTool = 'pen' | 'highlighter'
export type DrawTool = PenTool | 'eraser' | 'scroll'

interface PenSettings {
  /** Colour such as "#FF0000". */
  readonly color: string
  /** Opacity in percent. */
  readonly opacity: number
  readonly lineSize: number
}

type DrawSettings = Readonly<Record<PenTool, PenSettings>>

export const lineSizes = { min: 0.5, max: 10, step: 0.5 } as const

const STORED_SETTINGS = 'draw-settings'
const STORED_COLORS = 'draw-colors'

const defaultSettings: DrawSettings = {
  pen: { color: '#FF0000', opacity: 100, lineSize: 2 },
  highlighter: { color: '#FFFC54', opacity: 50, lineSize: 5 },
}

const androidColors = '#FF0000 #FFC000 #FFFF00 #92D050 #00B050 #00B0F0 #0070C0 #002060 #C00000'.split(' ')
const otherColors = '#FFFC54 #72F54A #74F9FD #EB51F7 #A900F9 #FF0303 #EF8B3A #D3D3D4 #000000'.split(' ')

/**
 * Six hex digits are required, in either case: "#ff0000" passes, "#F00" does not.
 */
const isColor = (value: unknown): value is string => typeof value === 'string' && /^#[\da-f]{6}$/i.test(value)

const isWithin = (value: unknown, min: number, max: number): value is number =>
  typeof value === 'number' && min <= value && value <= max

/** Returns stored settings, with the values of `usual` instead of missing or invalid ones. */
function readPen(stored: unknown, usual: PenSettings): PenSettings {
  const { color, opacity, lineSize } = isRecord(stored) ? stored : {}
  return {
    color: isColor(color) ? color : usual.color,
    opacity: isWithin(opacity, 0, 100) ? opacity : usual.opacity,
    lineSize: isWithin(lineSize, lineSizes.min, lineSizes.max) ? lineSize : usual.lineSize,
  }
}

/**
 * Turns percent into a scale that ends at about 255: 50 percent gives about 127.5, which is not
 * rounded here.
 */
const alphaPerPercent = 2.55

function strokeOf({ color, opacity, lineSize }: PenSettings): zyl_CStroke {
  const stroke = new zyl_CStroke()
  stroke.put_type(c_oZylStrokeType.STROKE_COLOR)
  stroke.put_color(ThemeColor.getRgbColor(color))
  stroke.zyl_putPrstDash(c_oDashType.solid)
  stroke.put_width(lineSize)
  stroke.put_transparent(alphaPerPercent * opacity)
  return stroke
}

/** Events after which ink may have been added or removed. Not every editor raises all of them. */
const inkEvents = ['zyl_onSelectionChanged', 'zyl_onFocusObject', 'zyl_onUserActionEnd', 'zyl_onUndoRedo'] as const

/**
 * Events after which the current tool must be applied again, because each slide and each sheet starts without one. All
 * pages of a text document share their tool.
 */
const placeEvents = { pe: 'zyl_onCurrentPageChanged', others: 'zyl_onActiveSheetChanged' } as const

type DrawServices = Pick<ApplicationServices, 'notifications' | 'editorApi' | 'storage' | 'stores' | 'device'>

/** Tools for drawing by hand. They are in use from "draw:start" to "draw:stop". */
export class DrawController {
  currentTool: DrawTool | undefined
  settings: DrawSettings
  colors: readonly string[]
  canErase = true

  private readonly services: DrawServices

  constructor(services: DrawServices) {
    this.services = services
    const { storage, device } = services
    const stored = storage.getJson(STORED_SETTINGS)
    this.settings = {
      pen: readPen(member(stored, 'pen'), defaultSettings.pen),
      highlighter: readPen(member(stored, 'highlighter'), defaultSettings.highlighter),
    }
    const list = storage.getJson(STORED_COLORS)
    // Invalid entries are dropped one by one. The built-in list is used only if none is left.
    const colors = Array.isArray(list) ? list.filter(isColor) : []
    const usual = device.android ? androidColors : otherColors
    this.colors = colors.length > 0 ? colors : usual
    // Comes last because MobX handles only properties that exist by now.
    makeAutoObservable<this, 'services'>(this, { services: false })
  }

  /** Starts listening to notifications and returns a function that stops it. */
  connect(): () => void {
    const { notifications, editorApi, stores } = this.services
    // Kept in constants because removing a listener takes the same function object that was added.
    const start = () => this.setMode(true)
    const stop = () => this.setMode(false)
    const check = () => this.checkInk()
    const placeEvent = globalThis.editorType === 'pe' ? placeEvents.pe : placeEvents.others
    const goOn = () => {
      if (stores.storeAppOptions.isDrawMode) this.applyTool()
    }
    const listen = () => {
      const editor = editorApi.get()
      for (const name of inkEvents) editor?.zyl_registerCallback(name, check)
      editor?.zyl_registerCallback(placeEvent, goOn)
    }
    notifications.on({ 'draw:start': start, 'draw:stop': stop, engineCreated: listen })
    // An editor that exists already gets its callbacks now, without waiting for engineCreated.
    if (editorApi.get()) listen()
    return () => {
      notifications.off('draw:start', start)
      notifications.off('draw:stop', stop)
      notifications.off('engineCreated', listen)
      for (const name of inkEvents) editorApi.get()?.zyl_unregisterCallback(name, check)
      editorApi.get()?.zyl_unregisterCallback(placeEvent, goOn)
    }
  }

  /** Settings of the current pen, or undefined if the current tool has no colour. */
  get pen(): PenSettings | undefined {
    const { currentTool: tool } = this
    return tool === 'pen' || tool === 'highlighter' ? this.settings[tool] : undefined
  }

  selectTool(tool: DrawTool): void {
    this.currentTool = tool
    this.applyTool()
  }

  /** Removes all ink. The current tool stays selected. */
  eraseAll(): void {
    this.editor?.zyl_RemoveAllInks()
    this.applyTool()
    // Set here so that the erasing buttons turn off without waiting for an ink event.
    this.canErase = false
  }

  /** Changes and stores the settings of the current pen. Does nothing if the current tool has no colour. */
  changeSettings(changed: Partial<PenSettings>): void {
    const { currentTool: tool, pen } = this
    // A defined `pen` already implies one of the two tools. The second test tells the type checker
    // so, for the key below.
    if (!pen || (tool !== 'pen' && tool !== 'highlighter')) return
    // With the highlighter, { opacity: 30 } keeps its colour and line size and leaves the settings
    // of the other pen alone.
    this.settings = { ...this.settings, [tool]: { ...pen, ...changed } }
    this.applyTool()
    this.services.storage.setJson(STORED_SETTINGS, this.settings, true)
  }

  /**
   * Appends the colour, even if it is listed already, and gives it to the current pen. Without a
   * pen it is only listed and stored. The whole list is stored, so the first addition to the nine
   * built-in colours saves ten, which replace the built-in list at the next start.
   */
  addColor(color: string): void {
    this.colors = [...this.colors, color]
    this.changeSettings({ color })
    this.services.storage.setJson(STORED_COLORS, this.colors, true)
  }

  /**
   * Undefined if there is no editor or it lacks the ink commands. Callers then skip the command,
   * and only the state here changes.
   */
  private get editor(): (EditorBase & InkCommands) | undefined {
    const editor = this.services.editorApi.get()
    const canDraw = hasCommands<InkCommands>(editor, 'zyl_StartDrawInk', 'zyl_StopInkDrawer', 'zyl_HaveInks')
    return canDraw ? editor : undefined
  }

  /**
   * The mode must change first, because checkInk reads it. Starting selects the pen, whatever tool
   * was used before. Stopping selects "scroll", which ends ink drawing in the editor, and leaves
   * canErase as it was.
   */
  private setMode(isOn: boolean): void {
    this.services.stores.storeAppOptions.changeDrawMode(isOn)
    this.selectTool(isOn ? 'pen' : 'scroll')
    this.checkInk()
  }

  private checkInk(): void {
    const { editor } = this
    if (editor && this.services.stores.storeAppOptions.isDrawMode) this.canErase = editor.zyl_HaveInks()
  }

  /**
   * Before a tool has been selected, no branch applies and the editor gets no command.
   */
  private applyTool(): void {
    const { editor, pen, currentTool } = this
    if (pen) editor?.zyl_StartDrawInk(strokeOf(pen))
    else if (currentTool === 'eraser') editor?.zyl_StartInkEraser()
    else if (currentTool === 'scroll') editor?.zyl_StopInkDrawer()
  }
}
