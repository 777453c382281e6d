/*
 * Starts the slide frame, passing a function that imports the controller when called.
 */
import { startFrame } from '../../common/mobile/boot/start-frame'

void startFrame('slide', () => import('./controller/application'))
