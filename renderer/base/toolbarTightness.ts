import { type InjectionKey, type Ref, shallowRef } from 'vue'

/**
 * How much a toolbar's tools have given way for lack of room. From 2 on their labels give way: first those with the
 * class `yields-2`, then `yields-3` and so on up to `yields-6`. Whoever has lost its label says it in a tooltip.
 */
export const toolbarTightness: InjectionKey<Readonly<Ref<number>>> = Symbol('toolbarTightness')

/** The tightness outside such a toolbar, where nothing has to give way. */
export const ROOMY: Readonly<Ref<number>> = shallowRef(0)
