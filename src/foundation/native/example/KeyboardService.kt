package com.talvoran.mobile

import android.content.res.Configuration
import android.inputmethodservice.InputMethodService
import android.os.Bundle
import android.view.MotionEvent
import android.view.View
import android.view.ViewGroup
import android.view.ViewGroup.LayoutParams.MATCH_PARENT
import android.view.inputmethod.EditorInfo
import android.widget.FrameLayout
import androidx.core.view.ViewCompat
import androidx.core.view.WindowInsetsCompat
import com.facebook.react.ReactApplication
import com.facebook.react.interfaces.fabric.ReactSurface
import kotlin.math.roundToInt

private const val HEIGHT_DP = 292

class KeyboardService : InputMethodService() {
    private val reactHost get() = checkNotNull((application as ReactApplication).reactHost)
    private var surface: ReactSurface? = null

    private val frame by lazy {
        object : FrameLayout(this) {
            override fun dispatchTouchEvent(event: MotionEvent): Boolean {
                // Send onNativeTouchStart, -Move, -End or -Cancel here, before React Native's view
                // gets the touch.
                return super.dispatchTouchEvent(event)
            }
        }
    }

    override fun onCreate() {
        super.onCreate()
        // React Native renders nothing and runs no timers until its host is resumed.
        reactHost.onHostResume(null)
        // Loads the code in advance, so that the keyboard appears quickly the first time.
        reactHost.start()
    }

    /**
     * Android calls this function again after a change of the configuration, and adds the returned
     * view to a new parent.
     */
    override fun onCreateInputView(): View {
        (frame.parent as? ViewGroup)?.removeView(frame)
        // The keyboard's code assumes that a new surface is visible, until the first hide event.
        if (surface == null) surface = startSurface()
        return frame
    }

    private fun startSurface(): ReactSurface {
        val surface = reactHost.createSurface(this, "keyboard", createProperties())
        val view = checkNotNull(surface.view)
        // The height is set here, because Android ignores the height of the frame itself.
        frame.addView(view, FrameLayout.LayoutParams(MATCH_PARENT, calculateHeight(0)))
        // From Android 15 on, the window extends behind the navigation bar.
        ViewCompat.setOnApplyWindowInsetsListener(frame) { _, insets ->
            val bar = insets.getInsets(WindowInsetsCompat.Type.navigationBars())
            view.layoutParams = view.layoutParams.apply { height = calculateHeight(bar.bottom) }
            insets
        }
        surface.start()
        return surface
    }

    private fun calculateHeight(navigationBar: Int) =
        (HEIGHT_DP * resources.displayMetrics.density).roundToInt() + navigationBar

    private fun createProperties() = Bundle().apply {
        val nightMode = resources.configuration.uiMode and Configuration.UI_MODE_NIGHT_MASK
        putBoolean("isDarkMode", nightMode == Configuration.UI_MODE_NIGHT_YES)
        // Any text, but it must be the same in every event of this surface.
        putString("keyboardId", "keyboard")
        putString("hostAppBundleId", currentInputEditorInfo.packageName)
        putInt("returnType", getReturnType(currentInputEditorInfo))
    }

    /** Returns the action of the Return key, or 0 if the key starts a new line. */
    private fun getReturnType(field: EditorInfo): Int {
        val startsNewLine = field.imeOptions and EditorInfo.IME_FLAG_NO_ENTER_ACTION != 0
        return if (startsNewLine) 0 else field.imeOptions and EditorInfo.IME_MASK_ACTION
    }

    override fun onConfigurationChanged(newConfig: Configuration) {
        super.onConfigurationChanged(newConfig)
        // Tells the keyboard when the user turns the dark mode on or off.
        reactHost.onConfigurationChanged(this)
    }

    override fun onDestroy() {
        super.onDestroy()
        surface?.stop()
        reactHost.onHostPause()
    }
}
