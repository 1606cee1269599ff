/**
 * Draws the wallet's logo as SVG text and packs it, base64 encoded, into a data URL beside the
 * name, so showing it needs no request.
 */
const LOGO = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-3 -3 30 30" width="96" height="96">
<rect x="-3" y="-3" width="30" height="30" fill="#0d0b1a"/>
<clipPath id="disc"><circle cx="12" cy="12" r="11.5"/></clipPath>
<g clip-path="url(#disc)">
<path fill="#fff8ec" d="M-2-2h28v17.7H9.6l8.1-8.1v-.5H-2z"/><path fill="#836ef9" d="M26 26H-2V8.3h16.4l-8.1 8.1v.5H26z"/>
</g></svg>`

export const walletInfo = { name: 'ZELVAR', icon: `data:image/svg+xml;base64,${btoa(LOGO)}` } as const
