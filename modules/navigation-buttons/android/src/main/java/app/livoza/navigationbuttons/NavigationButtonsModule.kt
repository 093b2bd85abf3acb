package app.livoza.navigationbuttons

import android.graphics.Color
import android.os.Build
import android.view.Window
import androidx.core.view.WindowInsetsControllerCompat
import expo.modules.kotlin.functions.Queues
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** What later versions lay under the buttons by themselves. */
private val GROUND_OF_DARK = Color.argb(0xe6, 0xff, 0xff, 0xff)
private val GROUND_OF_LIGHT = Color.argb(0x80, 0x1b, 0x1b, 0x1b)

/** React Native styles the buttons once, when the activity is created, and by the phone's theme instead of the app's. */
class NavigationButtonsModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("LivozaNavigationButtons")

    AsyncFunction("setDark") { isDark: Boolean ->
      appContext.currentActivity?.window?.let { setDark(it, isDark) }
    }.runOnQueue(Queues.MAIN)
  }

  @Suppress("DEPRECATION")
  private fun setDark(window: Window, isDark: Boolean) {
    // Before Android 8 there are no dark buttons.
    if (Build.VERSION.SDK_INT < Build.VERSION_CODES.O) return
    WindowInsetsControllerCompat(window, window.decorView).isAppearanceLightNavigationBars = isDark
    if (Build.VERSION.SDK_INT < Build.VERSION_CODES.Q) {
      window.navigationBarColor = if (isDark) GROUND_OF_DARK else GROUND_OF_LIGHT
    }
  }
}
