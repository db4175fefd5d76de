import { createSvgElement, setAttributes } from '../viewerUtils'
import { iconSprite } from './iconSprite'

const SPRITE_ID = '__svg__viewer_0_8_87__icons__dom__'

function createSpriteElement() {
  const sprite = createSvgElement('svg')
  setAttributes(sprite, {
    id: SPRITE_ID,
    xmlns: 'http://www.w3.org/2000/svg',
    'xmlns:link': 'http://www.w3.org/1999/xlink',
  })
  Object.assign(sprite.style, { position: 'absolute', width: '0', height: '0' })
  return sprite
}

/** For a new viewer: its host may have emptied the page since the start. */
export function restoreIconSprite() {
  if (!document.getElementById(SPRITE_ID)) injectIconSprite()
}

/** Puts the sprite that all viewers share into the page, or rewrites the one that is there. */
export function injectIconSprite() {
  const { body } = document
  const sprite = document.getElementById(SPRITE_ID) ?? createSpriteElement()
  sprite.innerHTML = iconSprite
  body.insertBefore(sprite, body.lastChild)
}
