// The drawings of the icons that menus name.
export {
  matAccountBalanceWallet, matAccountTree, matAddChart, matAddShoppingCart, matApps, matArticle, matAssignmentInd,
  matAssignmentReturn, matBadge, matBarChart, matBolt, matCake, matCalendarMonth, matCampaign, matCardGiftcard,
  matCardMembership, matCategory, matChecklist, matConfirmationNumber, matContacts, matDeleteOutline, matDescription,
  matDiversity3, matDonutSmall, matEdit, matEditCalendar, matEvent, matEventAvailable, matEventBusy, matEventNote,
  matEventRepeat, matExposurePlus1, matFactCheck, matFamilyRestroom, matFormatListBulleted, matFormatListNumbered,
  matGroup, matGroups, matHandshake, matHistory, matHistoryEdu, matHistoryToggleOff, matHome, matHourglassBottom,
  matHowToReg, matInsights, matInventory, matInventory2, matKey, matLabel, matLayers, matLeaderboard, matLibraryAdd, matListAlt,
  matLocalActivity, matLocalGasStation, matLocalShipping, matLuggage, matLunchDining, matMilitaryTech, matMoneyOff,
  matMoreTime, matMoveUp, matNotificationImportant, matPayments, matPendingActions, matPeople, matPerson,
  matPersonAdd, matPersonOff, matPersonSearch, matPieChart, matPlaylistAdd, matPlaylistRemove, matPointOfSale,
  matPriceCheck, matPrint, matQrCode2, matQueryStats, matRateReview, matReceipt, matReceiptLong, matRedeem,
  matRequestQuote, matReviews, matRule, matSavings, matSell, matSend, matSettings, matSettingsSuggest, matShoppingBag,
  matShoppingCart, matStarHalf, matStars, matStorefront, matStraighten, matSubtitles, matSummarize, matSupportAgent,
  matSwapHoriz, matTableRestaurant, matTaskAlt, matTimelapse, matTimer, matTouchApp, matTrendingDown, matTune,
  matViewCarousel, matVolumeUp, matVpnKey, matWarehouse, matWidgets, matWork, matWorkspacePremium,
} from '@quasar/extras/material-icons'
