/*
 * Holds forms to a strict equality that tells apart kind, letter case, number type and nesting,
 * and builds a form a million levels deep to see it destroyed.
 */
#include "dialects/zun-dialect-matlab/src/form.hpp"

#include <gtest/gtest.h>

#include <limits>

namespace zun_dialect_matlab {
namespace {

TEST(MatlabForm, Equality) {
  const MatlabForm x = MatlabForm::symbol("x"), one = MatlabForm::number(1);
  const MatlabForm forms[] = {
      x,
      MatlabForm::symbol("X"),
      MatlabForm::string("x"),
      one,
      MatlabForm::number(1.0),
      MatlabForm::boolean(true),
      MatlabForm::boolean(false),
      MatlabForm::empty(),
      MatlabForm::list({}),
      MatlabForm::list({x, one}),
      MatlabForm::list({x, MatlabForm::list({one})}),
      MatlabForm::call("x", {}),
      MatlabForm::call("x", {one}),
      MatlabForm::call("x", {one, one}),
      MatlabForm::call("X", {one}),
  };
  // Comparing addresses asks that each form equal itself and no other entry: number(1) isn't
  // number(1.0), and empty() isn't list({}).
  for (const MatlabForm& left : forms)
    for (const MatlabForm& right : forms) EXPECT_EQ(left == right, &left == &right);
  EXPECT_EQ(MatlabForm::call("f", {x, MatlabForm::list({one})}),
            MatlabForm::call("f", {MatlabForm::symbol("x"), MatlabForm::list({MatlabForm::number(1)})}));
  // NaN equals nothing, itself included, so a form that holds one differs even from its clone.
  const MatlabForm nan = MatlabForm::call("f", {MatlabForm::number(std::numeric_limits<double>::quiet_NaN())});
  EXPECT_FALSE(nan == nan.clone());
}

// However deep, a form is dropped without recursion.
TEST(MatlabForm, DeepFormsEnd) {
  MatlabForm form = MatlabForm::empty();
  // Each round moves the whole form into a new list. The real test is the destructor at the end of
  // the scope.
  for (int i = 0; i < 1000000; ++i) form = MatlabForm::list({std::move(form)});
  EXPECT_TRUE(form.is_list());
}

}  // namespace
}  // namespace zun_dialect_matlab
