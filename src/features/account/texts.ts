import type { Texts } from "../../core/text/Text";

export const texts = {
  welcomeBack: { zh: "欢迎回到", en: "Welcome back to" },
  whatFor: {
    zh: "有了账号，就能下载广场的卡包、参加对战、使用 AI，还能升级。你的卡片一直留在这部手机上。",
    en: "With an account you can download decks from the market, play games, use AI and level up. Your cards stay on this phone.",
  },
  forgotten: { zh: "忘记密码？", en: "Forgot your password?" },
  forgottenWay: {
    zh: "给我们留言，写上你的用户名和联系方式，我们会给你一个新密码。",
    en: "Send us your username and a way to reach you, and we'll give you a new password.",
  },
  writeToUs: { zh: "去留言", en: "Write to Us" },
  password: { zh: "密码", en: "Password" },
  passwordHint: { zh: "请输入密码", en: "Enter your password" },
  showPassword: { zh: "显示密码", en: "Show the password" },
  hidePassword: { zh: "隐藏密码", en: "Hide the password" },
  agreeToLogIn: {
    zh: "登录即表示你同意 <terms> 和 <privacy>",
    en: "By logging in, you agree to <terms> and <privacy>",
  },
  agreeToSignUp: {
    zh: "注册即表示你同意 <terms> 和 <privacy>",
    en: "By signing up, you agree to <terms> and <privacy>",
  },
  logIn: { zh: "账号登录", en: "Log In" },
  noAccountYet: { zh: "还没有账号？", en: "New to Quorvale?" },
  toSignUp: { zh: "立即注册", en: "Sign up" },
  usernameMissing: { zh: "请输入用户名", en: "Please enter username" },
  passwordMissing: { zh: "请输入密码", en: "Please enter password" },
  agreeFirst: {
    zh: "请先勾选并同意用户协议和隐私政策",
    en: "Please check and agree to Terms of Service and Privacy Policy first",
  },
  loggedIn: { zh: "登录成功", en: "Login successful" },
  loginFailed: { zh: "登录失败，请检查账号密码", en: "Login failed, please check your credentials" },

  join: { zh: "加入", en: "Join" },
  createAccount: { zh: "创建你的账号", en: "Create your account" },
  username: { zh: "用户名", en: "Username" },
  usernameHint: { zh: "请输入用户名", en: "Enter your username" },
  signUp: { zh: "账号注册", en: "Sign Up" },
  hasAccount: { zh: "已有账号？", en: "Already have an account?" },
  toLogIn: { zh: "立即登录", en: "Log in" },
  usernameRule: {
    zh: "字母开头，3-20位字母/数字/下划线",
    en: "3-20 chars (letters/digits/_), starts with letter",
  },
  passwordTooShort: { zh: "密码长度不能少于 6 位", en: "Password must be at least 6 characters" },
  registered: { zh: "注册并登录成功", en: "Registered and logged in successfully" },
  registerFailed: {
    zh: "注册失败，请稍后重试",
    en: "Registration failed, please try again later",
  },

  captchaCancelled: { zh: "已取消人机验证", en: "Verification cancelled" },
  captchaGivenUp: { zh: "验证失败，请稍后重试", en: "Verification failed. Please try again later." },

  changePassword: { zh: "修改登录密码", en: "Change Password" },
  newPassword: { zh: "新密码", en: "New Password" },
  newPasswordHint: { zh: "请输入 6-30 位新密码", en: "Enter 6-30 character password" },
  confirmPassword: { zh: "确认新密码", en: "Confirm New Password" },
  confirmPasswordHint: { zh: "请再次输入新密码", en: "Re-enter new password" },
  newPasswordMissing: { zh: "请输入新密码", en: "Please enter a new password" },
  newPasswordLength: { zh: "密码长度需在 6-30 位之间", en: "Password must be 6-30 characters" },
  confirmationMissing: { zh: "请再次输入新密码", en: "Please confirm your new password" },
  passwordsDiffer: { zh: "两次输入的密码不一致", en: "Passwords do not match" },
  savePassword: { zh: "确定修改", en: "Confirm" },
  passwordChanged: { zh: "密码修改成功", en: "Password changed successfully" },
  passwordNotChanged: {
    zh: "密码修改失败，请稍后重试",
    en: "The password was not changed. Please try again.",
  },
} satisfies Texts;
