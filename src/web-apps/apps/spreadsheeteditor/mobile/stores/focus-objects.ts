/*
 * Shares the properties of the selected drawing, so that screens reading them follow the
 * selection.
 */
import { makeAutoObservable } from 'mobx'
import type { zyl_CImgProperty } from '../../../../../engine/common/drawing/control/commands/interface-records'

/** Properties of the selected drawing, if there is one. */
class FocusObjectsStore {
  shapeObject: zyl_CImgProperty | undefined = undefined

  constructor() {
    // With `deep: false`, replacing the object is observed, but changes inside it are not.
    makeAutoObservable(this, undefined, { deep: false })
  }

  resetShapeObject(object: zyl_CImgProperty | undefined): void {
    this.shapeObject = object
  }
}

export const storeFocusObjects = new FocusObjectsStore()
