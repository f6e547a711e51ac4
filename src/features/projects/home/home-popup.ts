/** What analytics call the popup. */
export const HOME_POPUP = { popup_id: 'home_popup', popup_name: '首页推荐弹窗' }
