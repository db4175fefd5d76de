import spriteSource from './sprite.svg?raw'

const SPRITE_ID = '__svg__icons__dom__'

/** Puts the page's icon symbols into the body, once however often it is called. */
export function loadSvg(): void {
  if (document.readyState === 'loading') {
    document.addEventListener('DOMContentLoaded', loadSvg, { once: true })
    return
  }
  const drawn = new DOMParser().parseFromString(spriteSource, 'image/svg+xml').documentElement
  const sprite = document.getElementById(SPRITE_ID) ?? document.importNode(drawn)
  sprite.id = SPRITE_ID
  sprite.style.cssText = 'position: absolute; width: 0; height: 0'
  sprite.replaceChildren(...drawn.children)
  document.body.insertBefore(sprite, document.body.lastChild)
}
