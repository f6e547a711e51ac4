import { effectScope, type EffectScope } from 'vue'
import type { Controller } from './controller'
import type { Layer } from './stack'
import { afterNextFrame } from './utils/frames'

export type ControllerType<T extends Controller> = new () => T

interface Held<T extends Controller = Controller> {
  controller: T
  scope: EffectScope
}

interface Shared extends Held {
  layers: Set<Layer>
  permanent: boolean
}

/** Controllers and services by their class: one for all who look, or one for each layer that shows it. */
class Locator {
  private readonly shared = new Map<ControllerType<Controller>, Shared>()
  private readonly owned = new Map<Layer, Map<ControllerType<Controller>, Held>>()

  find<T extends Controller>(type: ControllerType<T>): T | undefined {
    return this.shared.get(type)?.controller as T | undefined
  }

  /** Finds what start-up has put here; throws when it is missing. */
  get<T extends Controller>(type: ControllerType<T>): T {
    const controller = this.find(type)
    if (!controller) throw new Error(`no ${type.name} registered`)
    return controller
  }

  /** Finds or makes a controller that stays until `remove`. */
  put<T extends Controller>(type: ControllerType<T>): T {
    const held = this.shared.get(type) ?? this.makeShared(type)
    held.permanent = true                     // a page may have made it
    return held.controller as T
  }

  /** Finds or makes a controller that closes with the last layer that shares it. */
  share<T extends Controller>(type: ControllerType<T>, layer: Layer): T {
    const held = this.shared.get(type) ?? this.makeShared(type, layer)
    held.layers.add(layer)
    return held.controller as T
  }

  /** Finds or makes the layer's own controller, which closes with it. */
  use<T extends Controller>(type: ControllerType<T>, layer: Layer): T {
    const own = this.owned.get(layer) ?? new Map<ControllerType<Controller>, Held>()
    this.owned.set(layer, own)
    return (own.get(type)?.controller ?? make(type, layer, held => own.set(type, held), () => own.delete(type))) as T
  }

  remove(type: ControllerType<Controller>) {
    const held = this.shared.get(type)
    this.shared.delete(type)
    if (held) end(held)
  }

  /** The layer is gone: its controllers go too, and shared ones that nobody shows any longer. */
  release(layer: Layer) {
    const own = this.owned.get(layer)
    this.owned.delete(layer)
    own?.forEach(end)
    for (const [type, { layers, permanent }] of this.shared) {
      if (layers.delete(layer) && !layers.size && !permanent) this.remove(type)
    }
  }

  clear() {
    for (const layer of this.owned.keys()) this.release(layer)
    for (const type of this.shared.keys()) this.remove(type)
  }

  private makeShared(type: ControllerType<Controller>, layer?: Layer): Shared {
    const hold = (held: Held) => this.shared.set(type, { ...held, layers: new Set(layer && [layer]), permanent: false })
    make(type, layer, hold, () => this.shared.delete(type))
    return this.shared.get(type)!
  }
}

/** `hold` keeps it before `onInit`, which may look it up; `drop` lets it go when it fails to start, so that the next who asks gets a new one. */
function make<T extends Controller>(type: ControllerType<T>, layer: Layer | undefined, hold: (held: Held<T>) => unknown, drop: () => unknown): T {
  // A scope of its own, or its watchers would stop with the view that asked first.
  const scope = effectScope(true)
  const controller = scope.run(() => new type())!
  hold({ controller, scope })
  try {
    scope.run(() => controller.onInit(layer?.value ?? {}, layer))
  } catch (error) {
    drop()
    end({ controller, scope })
    throw error
  }
  afterNextFrame(() => {
    if (!controller.closed) scope.run(() => controller.onReady())
  })
  return controller
}

function end({ controller, scope }: Held) {
  controller.close()
  scope.stop()
}

export const locator = new Locator()
