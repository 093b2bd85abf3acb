package app.livoza.launchericon

import android.content.ComponentName
import android.content.Context
import android.content.pm.ActivityInfo
import android.content.pm.PackageManager
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

private const val STANDARD = "livoza"

/** Marks the aliases of the app's activity, one for each icon; plugins/launcherIcons.js declares them. */
private const val ICON_KEY = "app.livoza.launchericon"

/** The launcher shows the app by the one alias that is enabled, with that alias's icon and name. */
class LauncherIconModule : Module() {
  private val context: Context
    get() = appContext.reactContext ?: throw Exceptions.ReactContextLost()

  override fun definition() = ModuleDefinition {
    Name("LivozaAppIcon")

    Function("getAvailableIcons") { findIcons().keys.filter { it != STANDARD } }

    Function("getActiveIcon") { findIcons().entries.find { isEnabled(it.value) }?.key }

    AsyncFunction("setActiveIcon") { key: String ->
      val icons = findIcons()
      val chosen = icons[key] ?: throw IllegalArgumentException("There is no icon named $key.")
      // First the new one: the app is never without a way in.
      setEnabled(chosen, true)
      icons.values.filter { it != chosen && isEnabled(it) }.forEach { setEnabled(it, false) }
    }
  }

  private fun findIcons(): Map<String, ActivityInfo> {
    val flags =
      PackageManager.GET_ACTIVITIES or PackageManager.GET_META_DATA or PackageManager.MATCH_DISABLED_COMPONENTS
    val activities = context.packageManager.getPackageInfo(context.packageName, flags).activities.orEmpty()
    return activities.mapNotNull { icon -> icon.metaData?.getString(ICON_KEY)?.let { it to icon } }.toMap()
  }

  private fun nameOf(icon: ActivityInfo) = ComponentName(context.packageName, icon.name)

  private fun isEnabled(icon: ActivityInfo): Boolean {
    val state = context.packageManager.getComponentEnabledSetting(nameOf(icon))
    // Nobody has chosen yet: the manifest decides.
    if (state == PackageManager.COMPONENT_ENABLED_STATE_DEFAULT) return icon.enabled
    return state == PackageManager.COMPONENT_ENABLED_STATE_ENABLED
  }

  private fun setEnabled(icon: ActivityInfo, enabled: Boolean) {
    val state =
      if (enabled) PackageManager.COMPONENT_ENABLED_STATE_ENABLED else PackageManager.COMPONENT_ENABLED_STATE_DISABLED
    context.packageManager.setComponentEnabledSetting(nameOf(icon), state, PackageManager.DONT_KILL_APP)
  }
}
