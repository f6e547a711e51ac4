/** Small still lifes on a field of 100 × 100. Their tones are filled in by the palette. */
export const motifs: Record<string, string> = {
  coffee: `<path d="M39 32q-6-7 0-14M53 32q-6-7 0-14" fill="none" stroke="white" stroke-width="4" stroke-linecap="round"/>
<path d="M68 48h7a9 9 0 0 1 0 18h-8" fill="none" stroke="white" stroke-width="6"/><path d="M22 40h50v20a20 20 0 0 1-20 20H42a20 20 0 0 1-20-20z" fill="white"/>
<path d="M22 40h50v9H22z" fill="deep"/><circle cx="47" cy="63" r="6" fill="pop"/><rect x="14" y="80" width="66" height="6" rx="3" fill="mid"/>`,
  shop: `<path d="M36 44V31a14 14 0 0 1 28 0v13" fill="none" stroke="deep" stroke-width="5" stroke-linecap="round"/>
<path d="M25 36h50l5 47a5 5 0 0 1-5 5H25a5 5 0 0 1-5-5z" fill="white"/><path d="M22 64h56l2 19a5 5 0 0 1-5 5H25a5 5 0 0 1-5-5z" fill="mid"/>
<circle cx="36" cy="46" r="4" fill="deep"/><circle cx="64" cy="46" r="4" fill="deep"/><path d="M42 73q8 7 16 0" fill="none" stroke="white" stroke-width="4" stroke-linecap="round"/>`,
  parcel: `<path d="M16 40h68v40a6 6 0 0 1-6 6H22a6 6 0 0 1-6-6z" fill="mid"/><path d="M27 22h46l11 18H16z" fill="deep"/>
<path d="M43 22h14l2 18v16l-9-5-9 5V40z" fill="pale"/><rect x="60" y="66" width="17" height="12" rx="2" fill="white"/><path d="M63 70h11M63 74h7" stroke="deep" stroke-width="1.5"/>`,
  headset: `<path d="M22 58v-8a28 28 0 0 1 56 0v8" fill="none" stroke="deep" stroke-width="7"/><path d="M77 74q0 15-20 15" fill="none" stroke="deep" stroke-width="4"/>
<rect x="14" y="52" width="17" height="27" rx="8" fill="white"/><rect x="69" y="52" width="17" height="27" rx="8" fill="white"/><circle cx="55" cy="89" r="5" fill="pop"/>
<path d="M44 46h14a8 8 0 0 1 8 8v4a8 8 0 0 1-8 8h-8l-8 6v-7a8 8 0 0 1-6-7v-4a8 8 0 0 1 8-8z" fill="mid"/>
<circle cx="44" cy="56" r="2" fill="white"/><circle cx="51" cy="56" r="2" fill="white"/><circle cx="58" cy="56" r="2" fill="white"/>`,
  book: `<path d="M50 34c-10-8-24-9-38-7v50c14-2 28-1 38 7z" fill="white"/><path d="M50 34c10-8 24-9 38-7v50c-14-2-28-1-38 7z" fill="white"/>
<path d="M50 34v50" stroke="pale" stroke-width="4"/><path d="M12 77c14-2 28-1 38 7 10-8 24-9 38-7v6c-14-2-28-1-38 7-10-8-24-9-38-7z" fill="deep"/>
<path d="M20 40q11-1 22 4M20 52q11-1 22 4M20 64q11-1 22 4M58 56q11-5 22-4M58 68q11-5 22-4" fill="none" stroke="mid" stroke-width="3" stroke-linecap="round"/>
<path d="M64 28q5-1.5 11-2v23l-5.5-4-5.5 6z" fill="pop"/>`,
  event: `<path d="M50 24V8h15l-4 5 4 5H50" fill="pop"/><path d="M22 50h56v36H22z" fill="white"/><path d="M50 22 88 48v4H12v-4z" fill="deep"/>
<path d="M12 50h76a9.5 9.5 0 0 1-19 0 9.5 9.5 0 0 1-19 0 9.5 9.5 0 0 1-19 0 9.5 9.5 0 0 1-19 0" fill="mid"/><path d="M40 86V74a10 10 0 0 1 20 0v12z" fill="deep"/>`,
  clean: `<path d="M27 44a23 23 0 0 1 46 0" fill="none" stroke="deep" stroke-width="4"/><path d="M26 48h48l-5 36a5 5 0 0 1-5 4H36a5 5 0 0 1-5-4z" fill="white"/>
<path d="M28 62h44l-3 22a5 5 0 0 1-5 4H36a5 5 0 0 1-5-4z" fill="mid"/><rect x="21" y="42" width="58" height="10" rx="5" fill="deep"/>
<circle cx="41" cy="34" r="7" fill="white"/><circle cx="54" cy="28" r="9" fill="pale"/><circle cx="64" cy="36" r="5" fill="white"/><circle cx="72" cy="18" r="4" fill="pop"/>`,
  camera: `<path d="m34 34 6-12h20l6 12z" fill="deep"/><rect x="12" y="32" width="76" height="50" rx="10" fill="white"/><path d="M12 46h76v12H12z" fill="pale"/>
<circle cx="50" cy="57" r="19" fill="deep"/><circle cx="50" cy="57" r="12" fill="mid"/><circle cx="45" cy="52" r="4" fill="white"/><rect x="72" y="37" width="10" height="6" rx="2" fill="pop"/>`,
  pen: `<rect x="18" y="16" width="50" height="70" rx="7" fill="white"/><path d="M28 32h30M28 44h30M28 56h18M28 68h12" stroke="mid" stroke-width="4" stroke-linecap="round"/>
<g transform="rotate(38 66 60)"><rect x="59" y="30" width="14" height="42" fill="pop"/><rect x="59" y="22" width="14" height="11" rx="4" fill="deep"/><path d="M59 72h14l-7 15z" fill="pale"/><path d="m63.5 81 2.5 6 2.5-6z" fill="deep"/></g>`,
  palette: `<path d="M50 18c-21 0-38 14-38 33s15 33 34 33c8 0 9-6 7-10-3-7 1-11 8-11h11c9 0 16-6 16-15 0-17-17-30-38-30z" fill="white"/>
<circle cx="30" cy="46" r="7" fill="deep"/><circle cx="45" cy="33" r="7" fill="pop"/><circle cx="63" cy="35" r="7" fill="mid"/><circle cx="33" cy="64" r="6" fill="pale"/>
<path d="m88 14-22 42" stroke="deep" stroke-width="5" stroke-linecap="round"/>`,
  mic: `<path d="M14 34v18M24 26v34M76 26v34M86 34v18" stroke="pale" stroke-width="4" stroke-linecap="round"/><path d="M50 68v16M34 86h32" stroke="deep" stroke-width="5" stroke-linecap="round"/>
<path d="M30 46a20 20 0 0 0 40 0" fill="none" stroke="deep" stroke-width="5" stroke-linecap="round"/><rect x="37" y="12" width="26" height="46" rx="13" fill="white"/>
<path d="M37 25h26M37 34h26" stroke="mid" stroke-width="3"/><path d="M37 42h26v3a13 13 0 0 1-26 0z" fill="pop"/>`,
  paw: `<ellipse cx="24" cy="48" rx="9" ry="11" fill="white"/><ellipse cx="40" cy="30" rx="9" ry="12" fill="white"/><ellipse cx="60" cy="30" rx="9" ry="12" fill="white"/>
<ellipse cx="76" cy="48" rx="9" ry="11" fill="white"/><path d="M50 48c12 0 24 14 24 24 0 9-8 12-15 10a30 30 0 0 0-18 0c-7 2-15-1-15-10 0-10 12-24 24-24z" fill="white"/>
<path d="M50 76s-11-6-11-13a6 6 0 0 1 11-3 6 6 0 0 1 11 3c0 7-11 13-11 13z" fill="pop"/>`,
  wrench: `<path d="M35 42v-8a8 8 0 0 1 8-8h14a8 8 0 0 1 8 8v8" fill="none" stroke="deep" stroke-width="6"/><rect x="12" y="40" width="76" height="46" rx="8" fill="white"/>
<path d="M12 56h76v22a8 8 0 0 1-8 8H20a8 8 0 0 1-8-8z" fill="mid"/><rect x="42" y="50" width="16" height="15" rx="4" fill="pop"/><path d="M22 72h12M66 72h12" stroke="deep" stroke-width="4" stroke-linecap="round"/>`,
  laptop: `<rect x="18" y="20" width="64" height="48" rx="6" fill="deep"/><rect x="24" y="26" width="52" height="36" rx="2" fill="white"/>
<path d="M32 56V44M42 56V36M52 56V47" stroke="mid" stroke-width="6"/><circle cx="65" cy="38" r="6" fill="pop"/><path d="M8 72h84l-5 9a5 5 0 0 1-4 3H17a5 5 0 0 1-4-3z" fill="white"/><path d="M40 72h20l-3 5H43z" fill="pale"/>`,
  ball: `<ellipse cx="50" cy="88" rx="24" ry="4" fill="mid"/><circle cx="50" cy="48" r="35" fill="pop"/>
<path d="M15 48h70M50 13v70M26 23q18 25 0 50M74 23q-18 25 0 50" fill="none" stroke="deep" stroke-width="3.5"/><path d="M30 28a28 28 0 0 1 12-9" fill="none" stroke="white" stroke-width="4" stroke-linecap="round"/>`,
  store: `<path d="M20 44h60v42H20z" fill="white"/><path d="M20 18h60l10 24H10z" fill="deep"/>
<path d="M10 42h80a10 10 0 0 1-20 0 10 10 0 0 1-20 0 10 10 0 0 1-20 0 10 10 0 0 1-20 0" fill="pop"/><rect x="28" y="58" width="24" height="16" rx="2" fill="mid"/><path d="M58 86V62a2 2 0 0 1 2-2h12a2 2 0 0 1 2 2v24z" fill="deep"/>`,
  target: `<circle cx="46" cy="54" r="33" fill="white"/><circle cx="46" cy="54" r="23" fill="mid"/><circle cx="46" cy="54" r="12" fill="white"/>
<path d="m46 54 28-28" stroke="deep" stroke-width="5" stroke-linecap="round"/><path d="m70 30-2-12 12-10 2 10 10 2-10 12z" fill="pop"/>`,
  flask: `<path d="M40 18h20v22l20 36a8 8 0 0 1-7 12H27a8 8 0 0 1-7-12l20-36z" fill="white"/><path d="M31 56h38l11 20a8 8 0 0 1-7 12H27a8 8 0 0 1-7-12z" fill="mid"/>
<rect x="34" y="12" width="32" height="9" rx="4.5" fill="deep"/><circle cx="43" cy="70" r="5" fill="white"/><circle cx="58" cy="76" r="4" fill="pop"/><circle cx="55" cy="62" r="3" fill="pale"/>`,
  shield: `<path d="M50 10c11 8 22 11 34 11v25c0 22-14 36-34 44-20-8-34-22-34-44V21c12 0 23-3 34-11z" fill="white"/>
<path d="M50 21c8 5 16 8 25 9v16c0 16-10 27-25 34z" fill="pale"/><path d="M50 21c-8 5-16 8-25 9v16c0 16 10 27 25 34z" fill="mid"/>
<path d="m34 50 12 12 22-24" fill="none" stroke="deep" stroke-width="8" stroke-linecap="round" stroke-linejoin="round"/>`,
  compass: `<circle cx="50" cy="50" r="38" fill="white"/><circle cx="50" cy="50" r="30" fill="pale"/><path d="M50 15v7M50 78v7M15 50h7M78 50h7" stroke="deep" stroke-width="4"/>
<path d="m68 32-12 24-12-12z" fill="pop"/><path d="m32 68 12-24 12 12z" fill="deep"/><circle cx="50" cy="50" r="4" fill="white"/>`,
}
